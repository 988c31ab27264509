/** Arabic keyboards write ٣ or ۳ where codes, numbers and servers know only 3. */
export const toLatinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, digit => String(digit.charCodeAt(0) % 16))

/** The "(0)" of "+33 (0)6" is for whoever calls from that country. */
export const removeTrunkZero = (number: string) => number.replace(/^(\W*(?:\+|00).*?)\(\s*0\s*\)/, '$1')

export const extractDigits = (text: string) => toLatinDigits(text).replace(/\D/g, '')
