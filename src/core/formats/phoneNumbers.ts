// Phone numbers as people write them: with blanks, dots and brackets, with the dial code or without.
import { currentCountry } from '../account'
import { localized } from '../langjs'
import { removeTrunkZero, toLatinDigits } from './digits'

const country = () => {
  const { dialCode, digits, example } = currentCountry()
  return {
    code: dialCode.replace(/\D/g, ''),
    longest: Number(digits) || undefined,
    /** What is dialled in front at home. Not every country has it. */
    front: /^[1-9]/.test(example) ? '' : '0',
  }
}

/** Digits alone, behind a "+" when they begin with a dial code. */
const plain = (typed: string) =>
  removeTrunkZero(toLatinDigits(typed))
    .replace(/[^+\d]/g, '')
    .replace(/^00/, '+')
    .replace(/(?!^)\+/g, '')

/** As it is dialled in the person's country, with `most` digits. One from abroad keeps its dial code. */
export const removeDialCode = (typed: string, most?: number) => {
  const { code, longest, front } = country()
  const number = plain(typed)
  const withCode = number.startsWith('+')
  const digits = withCode ? number.slice(1) : number
  if (withCode && !digits.startsWith(code)) {
    // Whether a nought belongs to it shows by the second bracket.
    const opened = /\(0?$/.exec(typed)?.[0]
    return opened ? plain(typed.slice(0, -opened.length)) + opened : number
  }
  // A code alone waits for the next digit: taken off at once, it would leave a nought, and the next one make "00" of it.
  const hasCode =
    code !== '' && digits.startsWith(code) && digits.length > (withCode ? code.length : (longest ?? Infinity))
  const local = hasCode ? front + digits.slice(code.length).replace(front && /^0+/, '') : number
  return local.slice(0, most)
}

/** No longer than the numbers of the person's country are. */
export const toNationalNumber = (typed: string) => removeDialCode(typed, country().longest)

/** The own dial code stays until a digit follows it; any other one stays for good. */
export const isForeignNumber = (number: string) => number.startsWith('+') && !`+${country().code}`.startsWith(number)

/** Whether it has as many digits as the country's own. One from abroad is none of them, however long. */
export const isCompleteNumber = (number: string) => {
  const { code, longest } = country()
  // Where numbers begin with a nought, this one has the dial code in front, and goes on.
  const goesOn = currentCountry().example.startsWith('0') && code && number.startsWith(code)
  return number.length === longest && !number.startsWith('+') && !goesOn
}

/** As the whole world dials it. Without a known country a number stays as it is. */
export const toInternationalNumber = (number: string) => {
  const { code, front } = country()
  const local = toNationalNumber(number)
  if (!code || !local || local.startsWith('+')) return local
  return `+${code}${local.replace(front && /^0/, '')}`
}

const usual = { fr: 'Nombre de chiffres habituel\u00a0:', ar: 'عدد الأرقام المعتاد:', en: 'Usual number of digits:' }

export const lengthHint = () => `${localized(usual)} ${country().longest}`

/** Beside a number that may lack a digit. Only the person can know: some numbers are shorter. */
export const tooShortHint = (number: string) => {
  const { longest = 0 } = country()
  return number && !number.startsWith('+') && number.length < longest ? lengthHint() : ''
}
