// A discount stays below its price. Without a price, there is nothing yet that it could reach.
import { localized } from '../langjs'
import { isZeroOrMissing, toNumber } from './amounts'

const refusal = {
  fr: 'Doit rester sous le prix.',
  ar: 'يجب أن يقل عن السعر.',
  en: 'Must be below the price.',
}

export const isDiscountTooHigh = (discount: string, price: string) =>
  !isZeroOrMissing(price) && !(toNumber(discount) < toNumber(price))

/** Says why a discount isn't taken, if so. */
export const discountError = (price: string) => (discount: string) =>
  isDiscountTooHigh(discount, price) ? localized(refusal) : undefined
