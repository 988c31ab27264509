// The formats of the lists of languages, countries and cities. Each kind of list has its own word for an empty list.
import { type Codec, list, rawText, separatedFields, separatedTexts } from './codec'

/** An option that the user can select. The key is stored, and the label is displayed. */
interface Choice {
  key: string
  label: string
}

const pair = separatedTexts(',', 'key', 'label')
/** Some cities have only a key. */
const city: Codec<Choice> = {
  read: text => {
    const { key, label } = pair.read(text)
    return { key, label: label || key }
  },
  write: pair.write,
}

export const languageListCodec = list('@_@', pair, 'LISTLONGVIDE')
export const cityListCodec = list('@__@', city, 'LISTVILLEVIDE')
/**
 * The countries with their cities. `record` and `cities` are encoded strings, which are decoded when they are needed.
 */
export const countryList = list('@___@', separatedFields('@_@', { record: rawText, cities: rawText }), 'LISTPAYSVIDE')
