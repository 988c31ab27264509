// Formats numbers together with a noun, such as "5 hours".
import { localized } from '../langjs'

/** In Arabic, the noun comes first ("Points: 5"), because it would need another form after the number. */
export const formatCount = (count: string, noun: string): string => {
  const countFirst = `${count || 0} ${noun}`
  return localized({ fr: countFirst, ar: `${noun}: ${count || 0}`, en: countFirst })
}
