// Phone numbers as users type them: with spaces, dots or brackets, and with or without the dial code.
import { currentCountry } from '../account'
import { localized } from '../langjs'
import { removeZeroInParentheses, toLatinDigits } from './digits'

interface CountryNumbers {
  /** Without "+". */
  dialCode: string
  /** How many digits the country's numbers have, if that is known. */
  digitCount: number | undefined
  /**
   * The "0" with which numbers begin if they are dialled within the country, or '' in countries without such a "0".
   * Without an example of the country's numbers, it is "0".
   */
  trunkPrefix: '0' | ''
}

/**
 * Describes the phone numbers of the country in which the app was installed. If the example of a number begins with
 * another digit than "0", the country has no trunk prefix.
 */
const countryNumbers = (): CountryNumbers => {
  const { dialCode, digits, example } = currentCountry()
  const hasExampleWithoutZero = /^[1-9]/.test(example)
  return {
    dialCode: dialCode.replace(/\D/g, ''),
    digitCount: Number(digits) || undefined,
    trunkPrefix: hasExampleWithoutZero ? '' : '0',
  }
}

/** Keeps the digits, and a "+" in front of them if they begin with a dial code. */
const removeFormatting = (typed: string) =>
  removeZeroInParentheses(toLatinDigits(typed))
    .replace(/[^+\d]/g, '')
    .replace(/^00/, '+')
    .replace(/(?!^)\+/g, '')

/** Removes spaces, dots and brackets from a foreign number while the user types it. */
const formatForeignNumber = (typed: string) => {
  // Keep "(" and "(0" at the end: once the user has typed the closing bracket, the whole "(0)" is removed.
  const unfinishedBracket = /\(0?$/.exec(typed)?.[0] ?? ''
  return removeFormatting(typed.slice(0, typed.length - unfinishedBracket.length)) + unfinishedBracket
}

/**
 * Whether a digit follows the dial code. Until then, "+212" has to stay: if "0" replaced it at once, a "0" that the
 * user types next would make it "00".
 */
const continuesAfterDialCode = (digits: string, dialCode: string) => digits.length > dialCode.length

/** Whether a number has too many digits for a national one, so that it certainly contains the dial code. */
const isTooLongForNationalNumber = (digits: string) => {
  const { digitCount = Number.POSITIVE_INFINITY } = countryNumbers()
  return digits.length > digitCount
}

/**
 * Whether a number contains the dial code of the user's country: "+212661…" or "212661…". Without "+", only the length
 * can tell, because a national number can also begin with "212".
 */
const hasOwnDialCode = (number: string) => {
  const { dialCode } = countryNumbers()
  const digits = number.replace('+', '')
  if (dialCode === '' || !digits.startsWith(dialCode)) return false
  return number.startsWith('+') ? continuesAfterDialCode(digits, dialCode) : isTooLongForNationalNumber(digits)
}

/**
 * Whether a number begins with "+", but not with the dial code of the user's country. Also true while the user is still
 * typing this dial code. `number` has no spaces.
 */
const hasForeignDialCode = (number: string) =>
  number.startsWith('+') && !number.startsWith(`+${countryNumbers().dialCode}`)

/** Converts a number with the dial code of the user's country: "+212661…" and "212661…" become "0661…". */
const replaceOwnDialCode = (number: string) => {
  const { dialCode, trunkPrefix } = countryNumbers()
  const withoutDialCode = number.replace('+', '').slice(dialCode.length)
  // In most countries, a "0" replaces the dial code. Some users have typed this "0", too, so avoid a second one.
  return trunkPrefix ? trunkPrefix + withoutDialCode.replace(/^0+/, '') : withoutDialCode
}

/**
 * Converts a number to how it's dialled in the user's country, also while the user is typing: "+212 661…" becomes
 * "0661…". Foreign numbers keep their dial code, and an unfinished bracket, which only `typed` still contains. Cuts off
 * national numbers after `maxLength` digits.
 */
export const removeDialCode = (typed: string, maxLength?: number): string => {
  const number = removeFormatting(typed)
  if (hasForeignDialCode(number)) return formatForeignNumber(typed)
  const nationalNumber = hasOwnDialCode(number) ? replaceOwnDialCode(number) : number
  return nationalNumber.slice(0, maxLength)
}

/** Like `removeDialCode`, but cuts off digits that the country's numbers don't have. */
export const toNationalNumber = (typed: string): string => removeDialCode(typed, countryNumbers().digitCount)

/** Whether a number begins with the dial code of another country. False while the user types their own dial code. */
export const isForeignNumber = (number: string): boolean =>
  number.startsWith('+') && !`+${countryNumbers().dialCode}`.startsWith(number)

/** Whether a number from `toNationalNumber` has all its digits. Always false for foreign numbers. */
export const isCompleteNumber = (number: string): boolean => {
  const { dialCode, digitCount } = countryNumbers()
  // If the country's numbers begin with "0", one that begins with the dial code is unfinished: more digits will follow.
  const startsWithDialCode = currentCountry().example.startsWith('0') && dialCode !== '' && number.startsWith(dialCode)
  return number.length === digitCount && !number.startsWith('+') && !startsWithDialCode
}

/** Converts a typed number to the format with a dial code: "0661…" becomes "+212661…". */
export const toInternationalNumber = (number: string): string => {
  const { dialCode, trunkPrefix } = countryNumbers()
  const nationalNumber = toNationalNumber(number)
  if (!dialCode || !nationalNumber || nationalNumber.startsWith('+')) return nationalNumber
  return `+${dialCode}${trunkPrefix ? nationalNumber.replace(/^0/, '') : nationalNumber}`
}

// ---- Hints for the user ----

const usualDigitCount = {
  fr: 'Nombre de chiffres habituel\u00a0:',
  ar: 'عدد الأرقام المعتاد:',
  en: 'Usual number of digits:',
}

export const phoneDigitCountHint = (): string => `${localized(usualDigitCount)} ${countryNumbers().digitCount}`

/** Returns a hint if the number may lack digits, otherwise ''. Only a hint, because some numbers are shorter. */
export const tooShortHint = (number: string): string => {
  const { digitCount = 0 } = countryNumbers()
  if (!number || number.startsWith('+')) return ''
  return number.length < digitCount ? phoneDigitCountHint() : ''
}
