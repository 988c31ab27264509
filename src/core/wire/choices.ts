// The formats of the lists of languages, countries and cities.
import { list, rawText, separatedFields, separatedTexts } from './codec'

/** The key is stored, and the label is displayed. */
const choice = separatedTexts(',', 'key', 'label')
/** Some cities have only a key. */
const city: typeof choice = {
  read: text => {
    const { key, label } = choice.read(text)
    return { key, label: label || key }
  },
  write: choice.write,
}

export const languageListCodec = list('@_@', choice, 'LISTLONGVIDE')
/** The key that phones store if the user can't select a city. */
export const allCitiesKey = 'TousVilles'
export const cityListCodec = list('@__@', city, 'LISTVILLEVIDE')
/** `record` and `cities` are encoded strings, which are decoded when they are needed. */
export const countryList = list('@___@', separatedFields('@_@', { record: rawText, cities: rawText }), 'LISTPAYSVIDE')
