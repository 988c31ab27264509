// Prices of products, as suppliers and customers see them. Guests see asterisks.
import { html, nothing } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { formatPriceOrDash, isZeroOrMissing, netPrice } from '../core/formats/amounts'
import { price } from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import type { Product, ProductRow } from '../core/wire/suppliers'

/** Returns the price after the discount as plain text, "-" if there is no price, or asterisks for guests. */
export const formatFinalPrice = (product: Pick<Product, 'price' | 'discount'>) =>
  isGuest() ? `** ${currencySymbol()}` : formatPriceOrDash(netPrice(product.price, product.discount))

/**
 * The price on a product's card. With `showsOldPrice`, the price before the discount is displayed as well. Guests see
 * asterisks.
 */
export const priceTag = (product: ProductRow, showsOldPrice: boolean) => {
  if (isGuest()) return html`<span class="price"><strong>${redactionMark(formatFinalPrice(product))}</strong></span>`
  const hasPrice = !isZeroOrMissing(product.price)
  if (!hasPrice) return showsOldPrice ? html`<span class="price"><s>-</s></span>` : nothing
  // If `price` gets the discount, it also displays the old price, struck through.
  return showsOldPrice
    ? price(product.price, currencySymbol(), product.discount)
    : price(netPrice(product.price, product.discount), currencySymbol())
}
