// Amounts as they stand in the fields of a form.
import { netPrice } from '../core/formats/amounts'

/** What the form shows while a person types: a discount that reaches the price is no discount. */
export const clc_prixvent = (price: string, typed: string) => {
  if (!Number(price)) return { discount: typed, net: '0' }
  const discount = Number(typed) < Number(price) ? typed : '0'
  return { discount, net: netPrice(price, discount) }
}

/** What is saved. Without a price, or with more off than there is, both are nothing. */
export const saved = (price: string, discount: string) =>
  Number(price) && Number(discount) <= Number(price)
    ? { price: String(Number(price)), discount: String(Number(discount)) }
    : { price: '0', discount: '0' }
