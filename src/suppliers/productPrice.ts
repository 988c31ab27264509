// Prices of products, as suppliers and customers see them. Guests see asterisks.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import type { Product, ProductRow } from '../core/wire/suppliers'

/** Returns what guests see in place of a price or a discount: asterisks and the currency. */
export const hiddenPricePlaceholder = (): string => `** ${currencySymbol()}`

/** Returns the price after the discount as plain text, "-" if there is no price, or asterisks for guests. */
export const formatFinalPrice = (product: Pick<Product, 'price' | 'discount'>): string =>
  isGuest() ? hiddenPricePlaceholder() : formatPriceOrDash(discountedPrice(product.price, product.discount))

const guestPriceTag = () =>
  html`<span class="price"><strong>${hiddenValuePlaceholder(hiddenPricePlaceholder())}</strong></span>`

/** Returns the price after the discount, below the struck-through old price. Without a price, returns a dash. */
const oldAndNewPrice = ({ price, discount }: ProductRow) =>
  isZeroOrMissing(price)
    ? html`<span class="price"><s>-</s></span>`
    : priceWithDiscount(price, currencySymbol(), discount)

/** Returns only the price after the discount. Without a price, returns nothing. */
const newPriceOnly = ({ price, discount }: ProductRow) =>
  isZeroOrMissing(price) ? nothing : priceWithDiscount(discountedPrice(price, discount), currencySymbol())

/** Returns the price on a product's card. Guests see asterisks. */
export const priceTag = (product: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest()) return guestPriceTag()
  return showsOldPrice ? oldAndNewPrice(product) : newPriceOnly(product)
}
