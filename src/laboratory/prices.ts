// Amounts as they stand in the fields of a form.
import { netPrice, toNumber } from '../core/formats/amounts'
import { isDiscountTooHigh } from '../core/formats/discount'

/** What the form shows while a person types: a discount that reaches the price is no discount. */
export const clc_prixvent = (price: string, typed: string) => {
  const discount = isDiscountTooHigh(typed, price) ? '0' : typed
  return { discount, net: netPrice(price, discount) }
}

/** What is saved. Without a price, or with more off than there is, both are nothing. */
export const pricesToSave = (price: string, discount: string) =>
  toNumber(price) && toNumber(discount) <= toNumber(price)
    ? { price: String(toNumber(price)), discount: String(toNumber(discount)) }
    : { price: '0', discount: '0' }
