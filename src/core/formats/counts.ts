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

/** Formats a number of hours, for use after a preposition such as "in". */
export const formatHours = (count: string): string => {
  // In the current language. That is also the language of the text that `localized` returns below.
  const hour = Lang_txt_G[txtG.hour]
  const countAndHour = `${count} ${hour}`
  // Arabic has one word for "two hours", and a plural from three to ten.
  const arabicForms: Partial<Record<Intl.LDMLPluralRule, string>> = { one: hour, two: 'ساعتين', few: `${count} ساعات` }
  const arabicRule = new Intl.PluralRules('ar').select(Number(count))
  return localized({
    fr: countAndHour,
    ar: arabicForms[arabicRule] ?? countAndHour,
    en: count === '1' ? countAndHour : `${countAndHour}s`,
  })
}
