// Reads, calculates and formats amounts of money. Use `amountToNumberText` for what users type, and `toNumber` for amounts
// from the servers.
import { currencyCode, currencySymbol } from '../account/currentAccount'
import { toLatinDigits } from './strings'

// ---- Reading ----

/** The decimal separator of Arabic keyboards, and the Arabic comma, which is easier to find there. */
const arabicSeparators = /[٫،]/g

/** Converts a typed number to the servers' format, with Latin digits and a decimal point. */
export const toServerNumberFormat = (typedNumber: string): string =>
  toLatinDigits(typedNumber).trim().replace(arabicSeparators, ',').replace(',', '.')

const keepDigitsAndSeparators = (text: string) =>
  toLatinDigits(text)
    .replace(arabicSeparators, ',')
    // "Dh. 50" becomes "Dh 50", because the separators of a currency aren't part of the number.
    .replace(/(?<=\p{L})[.,]+/gu, '')
    // "149,90 DH" becomes "149,90".
    .replace(/[^\d.,]/g, '')
    // ",149,90" becomes "149,90", but ",5" stays.
    .replace(/^[.,]+(?=\d+[.,]\d)/, '')
    // "99," becomes "99".
    .replace(/[.,]+$/, '')
    // "149,,90" becomes "149,90".
    .replace(/(?<=\d)[.,]+(?=[.,])/g, '')

/** Usually two, but three for the Tunisian dinar, for example. */
const currencyDecimals = () => {
  try {
    const format = new Intl.NumberFormat('en', { style: 'currency', currency: currencyCode() })
    return format.resolvedOptions().maximumFractionDigits ?? 2
  } catch {
    return 2
  }
}

/** Returns the separator before the decimals: "," in "1.200,50". Returns '' if the amount has no decimals. */
const findDecimalSeparator = (amount: string) => {
  const separators: string[] = amount.match(/[.,]/g) ?? []
  const lastSeparator = separators.pop() ?? ''
  // As in "1.200.000".
  const occursTwice = separators.includes(lastSeparator)
  // As in "1.200", but in currencies with three decimals, this is the decimal separator.
  const isBeforeThousands = /^[1-9]\d{0,2}[.,]\d{3}$/.test(amount) && currencyDecimals() < 3
  return occursTwice || isBeforeThousands ? '' : lastSeparator
}

/** Converts a typed amount to a plain number: "1.200,50 DH" becomes "1200.5". Returns '' if it contains no digits. */
export const amountToNumberText = (text: string): string => {
  const amount = keepDigitsAndSeparators(text)
  const decimalSeparator = findDecimalSeparator(amount)
  const [whole = '', decimals = ''] = decimalSeparator ? amount.split(decimalSeparator) : [amount]
  const number = `${whole.replace(/\D/g, '')}.${decimals}`
  return /\d/.test(number) ? String(Number(number)) : ''
}

/** Converts an amount like "1 311,50", which some servers send, to a plain number. Returns anything else unchanged. */
export const serverAmountToNumberText = (amount: string): string => {
  const isPlainNumber = !Number.isNaN(Number(amount))
  return !isPlainNumber && /^[\d\s.,]+$/.test(amount) ? amountToNumberText(amount) : amount
}

export const toNumber = (amount: string | number | undefined): number => Number(serverAmountToNumberText(`${amount}`))

/** Also true for invalid amounts. */
export const isZeroOrMissing = (amount: string | number | undefined): boolean => !toNumber(amount)

// ---- Calculating and formatting ----

/**
 * Numbers are multiplied by this before they are rounded. Otherwise, 1.005 would be rounded down to 1, because
 * computers store it as 1.00499999999999989.
 */
const tinyIncrease = 1 + 1e-14

const roundToDecimals = (number: number) => Number((number * tinyIncrease).toFixed(currencyDecimals()))

/**
 * Rounds an amount to as many decimal places as the user's currency has, without trailing zeros. Returns anything else
 * unchanged.
 */
export const formatAmount = (amount: string | number): string => {
  const number = toNumber(amount)
  const isAmount = String(amount).trim() !== '' && !Number.isNaN(number)
  return String(isAmount ? roundToDecimals(number) : amount)
}

/** Returns the price minus the discount, or 0 if there is no price. */
export const discountedPrice = (price: string | number, discount: string | number = 0): string =>
  formatAmount(isZeroOrMissing(price) ? 0 : toNumber(price) - (toNumber(discount) || 0))

export const formatPrice = (price: string | number, currency = currencySymbol()): string =>
  `${formatAmount(price)} ${currency}`.trimEnd()

/** A missing price doesn't mean that the product is free: buyers have to ask for the price. */
export const formatPriceOrDash = (price: string | number): string => (isZeroOrMissing(price) ? '-' : formatPrice(price))
