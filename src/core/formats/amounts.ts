// Calculates and formats amounts of money.
import { currencySymbol } from '../account/currentAccount'
import { toLatinDigits } from './strings'

/** Also true for invalid amounts. */
export const isZeroOrMissing = (amount: string | number | undefined): boolean => !Number(amount)

/** Removes the tiny errors of decimal calculations: 19.99 - 0.1 is 19.889999999999997. */
export const formatAmount = (amount: string | number): string => String(Number(Number(amount).toPrecision(12)))

/** Returns the price minus the discount, or 0 if there is no price. */
export const discountedPrice = (price: string, discount = ''): string =>
  formatAmount(isZeroOrMissing(price) ? 0 : Number(price) - (Number(discount) || 0))

export const formatPrice = (price: string | number): string => `${price} ${currencySymbol()}`.trimEnd()

/** A missing price doesn't mean that the product is free: buyers have to ask for the price. */
export const formatPriceOrDash = (price: string): string => (isZeroOrMissing(price) ? '-' : formatPrice(price))

/** Converts a typed number to the servers' format, with Latin digits and a decimal point. */
export const toServerNumberFormat = (typedNumber: string): string =>
  toLatinDigits(typedNumber).trim().replace(/[,٫،]/, '.')

/** Returns the digits before the decimals: "1.200,50" becomes "1200". Returns '' for zero. */
export const toWholeNumber = (typedAmount: string): string =>
  toLatinDigits(typedAmount)
    .replace(/[.,٫،]\d{0,2}$/, '')
    .replace(/\D/g, '')
    .replace(/^0+/, '')
