// How many there are of something, as each language says it.
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'

/** Arabic changes a word with the number before it. As a label it comes first, and stays as it is. */
export const formatCount = (amount: string, things: string) => {
  const behind = `${amount} ${things}`
  return localized({ fr: behind, ar: `${things}: ${amount}`, en: behind })
}

/** Behind a word like "in": Arabic has one word for two hours, and a plural only from three to ten. */
export const formatHours = (count: string) => {
  const hour = Lang_txt_G[txtG.hour]
  const some = `${count} ${hour}`
  const inArabic: Partial<Record<Intl.LDMLPluralRule, string>> = { one: hour, two: 'ساعتين', few: `${count} ساعات` }
  return localized({
    fr: some,
    ar: inArabic[new Intl.PluralRules('ar').select(Number(count))] ?? some,
    en: count === '1' ? some : `${some}s`,
  })
}
