// Formats numbers together with a noun, such as "5 hours".
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'

/** In Arabic, the noun comes first ("Points: 5"), because it would need another form after the number. */
export const formatCount = (count: string, noun: string): string => {
  const countFirst = `${count || 0} ${noun}`
  return localized({ fr: countFirst, ar: `${noun}: ${count || 0}`, en: countFirst })
}

/** Arabic has one word for "two hours", and a plural for three to ten. */
const formatArabicHours = (count: string, hour: string) => {
  const pluralForms: Partial<Record<Intl.LDMLPluralRule, string>> = { one: hour, two: 'ساعتين', few: `${count} ساعات` }
  const pluralRule = new Intl.PluralRules('ar').select(Number(count))
  return pluralForms[pluralRule] ?? `${count} ${hour}`
}

/** `hour` is the word for one hour. */
const hoursFormats = {
  // The French word is the abbreviation "h", which has no plural.
  fr: (count: string, hour: string) => `${count} ${hour}`,
  ar: formatArabicHours,
  en: (count: string, hour: string) => `${count} ${hour}${count === '1' ? '' : 's'}`,
}

/** For use after a preposition such as "in". */
export const formatHourCount = (count: string): string => localized(hoursFormats)(count, Lang_txt_G[txtG.hour])
