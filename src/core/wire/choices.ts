// What a person chooses from on a new phone, and later in the settings and the directories: each list has a word of its
// own for "none".
import { type Codec, list, rawText, record } from './codec'

/** What is kept, and what is shown. */
interface Choice {
  key: string
  label: string
}

const pair = record(',', 'key', 'label')
/** A single city may come by its key alone. */
const city: Codec<Choice> = {
  read: text => {
    const { key, label } = pair.read(text)
    return { key, label: label || key }
  },
  write: pair.write,
}

export const languageListCodec = list('@_@', pair, 'LISTLONGVIDE')
export const cityListCodec = list('@__@', city, 'LISTVILLEVIDE')
/** A country record with the list of its cities. */
export const countryList = list('@___@', record('@_@', { record: rawText, cities: rawText }), 'LISTPAYSVIDE')
