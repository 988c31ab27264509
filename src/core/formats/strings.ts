export const capitalize = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1)

/** Joins strings such as a city and its district, and skips empty ones. */
export const joinNonEmpty = (separator: string, ...parts: string[]): string => parts.filter(Boolean).join(separator)

/** Converts the digits of Arabic keyboards, such as ٣ and ۳, to the Latin digits that the servers accept. */
export const toLatinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, digit => String(digit.charCodeAt(0) % 16))

/** The zero in a number like "+33 (0)6" is only dialled within the country. */
export const removeZeroInParentheses = (number: string): string => number.replace(/^(\W*(?:\+|00).*?)\(\s*0\s*\)/, '$1')

export const extractDigits = (text: string): string => toLatinDigits(text).replace(/\D/g, '')
