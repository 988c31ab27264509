import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import type { Product, ProductRow } from '../core/wire/suppliers'

export const hiddenPricePlaceholder = (): string => `** ${currencySymbol()}`

export const formatFinalPrice = (product: Pick<Product, 'price' | 'discount'>): string =>
  isGuest() ? hiddenPricePlaceholder() : formatPriceOrDash(discountedPrice(product.price, product.discount))

export const priceTag = ({ price, discount }: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest()) {
    return html`<span class="price"><strong>${hiddenValuePlaceholder(hiddenPricePlaceholder())}</strong></span>`
  }
  if (isZeroOrMissing(price)) return showsOldPrice ? html`<span class="price"><s>-</s></span>` : nothing
  return showsOldPrice
    ? priceWithDiscount(price, currencySymbol(), discount)
    : priceWithDiscount(discountedPrice(price, discount), currencySymbol())
}
