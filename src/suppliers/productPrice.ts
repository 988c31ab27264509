// Prices of products, as suppliers and customers see them. Guests see asterisks.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { formatPriceOrDash, isZeroOrMissing, netPrice } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import type { Product, ProductRow } from '../core/wire/suppliers'

/** Returns what guests see in place of a price or a discount: asterisks and the currency. */
export const hiddenPrice = (): string => `** ${currencySymbol()}`

/** Returns the price after the discount as plain text, "-" if there is no price, or asterisks for guests. */
export const formatFinalPrice = (product: Pick<Product, 'price' | 'discount'>): string =>
  isGuest() ? hiddenPrice() : formatPriceOrDash(netPrice(product.price, product.discount))

const strikethroughDash = html`<span class="price"><s>-</s></span>`

/**
 * Returns the price on a product's card, after the discount. With `showsOldPrice`, the price before the discount is
 * displayed as well, struck through. Guests see asterisks.
 */
export const priceTag = (product: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  const { price, discount } = product
  if (isGuest()) return html`<span class="price"><strong>${hiddenValuePlaceholder(hiddenPrice())}</strong></span>`
  if (isZeroOrMissing(price)) return showsOldPrice ? strikethroughDash : nothing
  if (showsOldPrice) return priceWithDiscount(price, currencySymbol(), discount)
  // If `priceWithDiscount` gets a discount, it also displays the old price. So subtract the discount before.
  return priceWithDiscount(netPrice(price, discount), currencySymbol())
}
