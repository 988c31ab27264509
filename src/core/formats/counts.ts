// Numbers with what they count. In Arabic, the form of a noun depends on its number.
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'

/**
 * Returns a count with its noun, such as "5 Points". Arabic texts show "Points: 5" instead, because an Arabic noun
 * after a number would need another form.
 */
export const formatCount = (count: string, noun: string): string => {
  const countFirst = `${count} ${noun}`
  return localized({ fr: countFirst, ar: `${noun}: ${count}`, en: countFirst })
}

/** Arabic has one word for "two hours", and a plural from three to ten. */
const formatArabicHours = (count: string, hour: string) => {
  const pluralForms: Partial<Record<Intl.LDMLPluralRule, string>> = { one: hour, two: 'ساعتين', few: `${count} ساعات` }
  const pluralRule = new Intl.PluralRules('ar').select(Number(count))
  return pluralForms[pluralRule] ?? `${count} ${hour}`
}

/** How each language writes a number of hours. `hour` is the word for one hour. */
const hoursFormats = {
  // The French word is the abbreviation "h", which has no plural.
  fr: (count: string, hour: string) => `${count} ${hour}`,
  ar: formatArabicHours,
  en: (count: string, hour: string) => `${count} ${hour}${count === '1' ? '' : 's'}`,
}

/** Formats a number of hours, for use after a preposition such as "in". */
export const formatHours = (count: string): string => localized(hoursFormats)(count, Lang_txt_G[txtG.hour])
