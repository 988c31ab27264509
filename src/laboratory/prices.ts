// Amounts as they stand in the fields of a form.
import { isZero, netPrice, worth } from '../core/formats/amounts'

/** What the form shows while a person types: a discount that reaches the price is no discount. */
export const clc_prixvent = (price: string, typed: string) => {
  if (isZero(price)) return { discount: typed, net: '0' }
  const discount = worth(typed) < worth(price) ? typed : '0'
  return { discount, net: netPrice(price, discount) }
}

/** What is saved. Without a price, or with more off than there is, both are nothing. */
export const saved = (price: string, discount: string) =>
  worth(price) && worth(discount) <= worth(price)
    ? { price: String(worth(price)), discount: String(worth(discount)) }
    : { price: '0', discount: '0' }
