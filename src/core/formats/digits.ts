/** Arabic keyboards write ٣ or ۳ where codes, numbers and servers know only 3. */
export const latinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, digit => String(digit.charCodeAt(0) % 16))

export const digitsOf = (text: string) => latinDigits(text).replace(/\D/g, '')
