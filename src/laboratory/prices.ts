// Checks the price and the discount that a laboratory enters for a product, and subtracts the discount from the price.
import { discountedPrice, toNumber } from '../core/formats/amounts'
import { isDiscountTooHigh } from '../core/formats/discount'

export const applyDiscount = (price: string, typedDiscount: string) => {
  // Reset the discount to 0 if it is as high as the price or higher. Keep it if there is no price yet.
  const discount = isDiscountTooHigh(typedDiscount, price) ? '0' : typedDiscount
  return { discount, sellingPrice: discountedPrice(price, discount) }
}

export const priceAndDiscountToSave = (price: string, discount: string): { price: string; discount: string } => {
  const priceNumber = toNumber(price) || 0
  const discountNumber = toNumber(discount) || 0
  // Users can't enter a discount equal to the price, but the servers may have stored one. Keep it.
  if (discountNumber > priceNumber) return { price: '0', discount: '0' }
  return { price: String(priceNumber), discount: String(discountNumber) }
}

// Exported under the name that the platform's documentation uses.
export { applyDiscount as clc_prixvent }
