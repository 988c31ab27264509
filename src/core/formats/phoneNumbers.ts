// Converts and checks phone numbers, even while the user is still typing them. In Morocco, where numbers have 10 digits
// and the dial code is 212:
//
//   The user types        `toNationalNumber`   `toInternationalNumber`
//   06 61.22-33 44        0661223344           +212661223344
//   +212 (0)661 22 33 44  0661223344           +212661223344
//   +33 (0)6 12 34 56 78  +33612345678         +33612345678
//   +212                  +212                 +212
//   +2126                 06                   +2126
import { currentCountry } from '../account/currentAccount'
import { removeZeroInParentheses, toLatinDigits } from './strings'

/** Describes the phone numbers of the country in which the app was installed. */
const countryNumbers = () => {
  const { dialCode, digits, example } = currentCountry()
  // If there is no example number, assume that national numbers begin with "0", as in most countries.
  const hasExampleWithoutZero = /^[1-9]/.test(example)
  return {
    dialCode: dialCode.replace(/\D/g, ''),
    digitCount: Number(digits) || undefined,
    trunkPrefix: hasExampleWithoutZero ? '' : '0',
  }
}

/** Keeps only the digits, and a "+" at the beginning, which can also be typed as "00". */
const removeFormatting = (typed: string) =>
  removeZeroInParentheses(toLatinDigits(typed))
    .replace(/[^+\d]/g, '')
    .replace(/^00/, '+')
    .replace(/(?!^)\+/g, '')

/** Whether a number contains the dial code of the user's country, as in "+212661…" or "212661…". */
const hasOwnDialCode = (number: string) => {
  const { dialCode, digitCount = Number.POSITIVE_INFINITY } = countryNumbers()
  const digits = number.replace('+', '')
  if (dialCode === '' || !digits.startsWith(dialCode)) return false
  // "+212" alone has to stay: if it became "0" and the user typed another "0", the field would contain "00", which
  // stands for "+".
  if (number.startsWith('+')) return digits.length > dialCode.length
  // A national number can also begin with "212", so this is only the dial code if the number is too long otherwise.
  return digits.length > digitCount
}

/** Converts a complete or partly typed number like `toNationalNumber`, but doesn't shorten it. */
export const removeOwnDialCode = (typed: string): string => {
  const { dialCode, trunkPrefix } = countryNumbers()
  const number = removeFormatting(typed)
  if (!hasOwnDialCode(number)) return number
  const withoutDialCode = number.replace('+', '').slice(dialCode.length)
  // In most countries, national numbers begin with "0" instead of the dial code. Some users type both, so avoid adding
  // a second "0".
  return trunkPrefix ? trunkPrefix + withoutDialCode.replace(/^0+/, '') : withoutDialCode
}

/** Shortens numbers of the user's country to the usual number of digits. */
export const toNationalNumber = (typed: string): string => {
  const number = removeOwnDialCode(typed)
  return number.startsWith('+') ? number : number.slice(0, countryNumbers().digitCount)
}

/** Whether a number from `toNationalNumber` has all its digits. Returns false for foreign numbers. */
export const isCompleteNumber = (number: string): boolean => {
  const { dialCode, digitCount } = countryNumbers()
  // If the country's numbers certainly begin with "0", a number that begins with the dial code is still incomplete.
  const startsWithDialCode = currentCountry().example.startsWith('0') && dialCode !== '' && number.startsWith(dialCode)
  return number.length === digitCount && !number.startsWith('+') && !startsWithDialCode
}

/** Adds the dial code to a typed number: "0661…" becomes "+212661…". */
export const toInternationalNumber = (number: string): string => {
  const { dialCode, trunkPrefix } = countryNumbers()
  const nationalNumber = toNationalNumber(number)
  if (!dialCode || !nationalNumber || nationalNumber.startsWith('+')) return nationalNumber
  return `+${dialCode}${trunkPrefix ? nationalNumber.replace(/^0/, '') : nationalNumber}`
}
