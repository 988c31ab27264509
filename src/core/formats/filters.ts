// What a person types is cleaned before it is shown back or sent; ids and times are written here too.
const field = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/** Arabic keyboards write ٣ or ۳ where codes, numbers and servers know only 3. */
export const latinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, digit => String(digit.charCodeAt(0) % 16))

export const digitsOf = (text: string) => latinDigits(text).replace(/\D/g, '')

/** Letters of every script with their accents, digits, white space and everyday punctuation. Servers rely on the rest being dropped. */
export const filter_txt1 = (id: string) =>
  field(id)
    .replaceAll("'", '’')
    .replace(/[–—]/g, '-')
    .replace(/[^\p{L}\p{M}\p{Nd}\s\u0600-\u06FF.,:!?’\-/()+%&°€]|[\uFE00-\uFE0F]/gu, '')

export const filter_txt2 = (text: string) => text.replace(/['"|]/g, '’')
export const filter_txt3 = (text: string) => filter_txt2(text).replaceAll('@', '’')

export const validateEmail = (text: string) => /\S+@\S+\.\S+/.test(text)

/** Random letters and digits. */
export const makeid = (length: number) => {
  const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'
  return Array.from({ length }, () => letters[Math.floor(Math.random() * letters.length)]).join('')
}

/** The phone's date and time as the sign-in keeps it: 05/03/2024  9:07:02. */
export const Get__hours_minutes_seconds = (now = new Date()) => {
  const two = (value: number) => String(value).padStart(2, '0')
  const date = [two(now.getDate()), two(now.getMonth() + 1), now.getFullYear()].join('/')
  return `${date}  ${now.getHours()}:${two(now.getMinutes())}:${two(now.getSeconds())}`
}
