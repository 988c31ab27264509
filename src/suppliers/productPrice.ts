// Prices of products, as suppliers and customers see them. Guests see asterisks.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { formatPriceOrDash, isZeroOrMissing, netPrice } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import type { Product, ProductRow } from '../core/wire/suppliers'

/** Returns the price after the discount as plain text, "-" if there is no price, or asterisks for guests. */
export const formatFinalPrice = (product: Pick<Product, 'price' | 'discount'>): string =>
  isGuest() ? `** ${currencySymbol()}` : formatPriceOrDash(netPrice(product.price, product.discount))

/** Displayed for a product without a price, in the place where other products have their old price. */
const missingOldPrice = html`<span class="price"><s>-</s></span>`

/**
 * Returns the price on a product's card, after the discount. With `showsOldPrice`, the price before the discount is
 * displayed as well, struck through. Guests see asterisks.
 */
export const priceTag = (product: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest())
    return html`<span class="price"><strong>${hiddenValuePlaceholder(formatFinalPrice(product))}</strong></span>`
  if (isZeroOrMissing(product.price)) return showsOldPrice ? missingOldPrice : nothing
  // `priceWithDiscount` subtracts the discount itself, so that it can also display the old price.
  if (showsOldPrice) return priceWithDiscount(product.price, currencySymbol(), product.discount)
  const reducedPrice = netPrice(product.price, product.discount)
  return priceWithDiscount(reducedPrice, currencySymbol())
}
