// Calculates with the price and the discount that a laboratory types for a product.
import { isZeroOrMissing, netPrice, toNumber } from '../core/formats/amounts'
import { isDiscountTooHigh } from '../core/formats/discount'

/** Returns the discount and the selling price that the form shows while the user types. */
export const clc_prixvent = (price: string, typedDiscount: string) => {
  // A discount that is as high as the price or higher doesn't count.
  const discount = isDiscountTooHigh(typedDiscount, price) ? '0' : typedDiscount
  return { discount, sellingPrice: netPrice(price, discount) }
}

/** Returns the amounts to save. Both are 0 if there is no price, or if the discount is higher than the price. */
export const pricesToSave = (price: string, discount: string) => {
  const isValid = !isZeroOrMissing(price) && toNumber(discount) <= toNumber(price)
  if (!isValid) return { price: '0', discount: '0' }
  return { price: String(toNumber(price)), discount: String(toNumber(discount)) }
}
