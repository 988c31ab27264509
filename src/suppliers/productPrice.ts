import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenPrice } from '../core/ui/hiddenValue'
import type { Product, ProductRow } from '../core/wire/suppliers'

export const formatFinalPrice = ({ price, discount }: Pick<Product, 'price' | 'discount'>): string =>
  formatPriceOrDash(discountedPrice(price, discount))

export const priceTag = ({ price, discount }: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest()) return html`<span class="price"><strong>${hiddenPrice()}</strong></span>`
  if (isZeroOrMissing(price)) return showsOldPrice ? html`<span class="price"><s>-</s></span>` : nothing
  return showsOldPrice
    ? priceWithDiscount(price, currencySymbol(), discount)
    : priceWithDiscount(discountedPrice(price, discount), currencySymbol())
}
