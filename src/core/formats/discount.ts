import { localized } from '../langjs'
import { isZeroOrMissing, toNumber } from './amounts'

const tooHigh = {
  fr: 'Doit être inférieure au prix.',
  ar: 'يجب أن يقل عن السعر.',
  en: 'Must be below the price.',
}

export const isDiscountTooHigh = (discount: string, price: string): boolean =>
  !isZeroOrMissing(price) && !(toNumber(discount) < toNumber(price))

/** The validator returns an error message if the discount is too high. */
export const createDiscountValidator =
  (price: string): ((discount: string) => string | undefined) =>
  discount =>
    isDiscountTooHigh(discount, price) ? localized(tooHigh) : undefined
