import { html, nothing, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { discountedPrice, isZeroOrMissing } from '../core/formats/amounts'
import { priceWithDiscount, productTile } from '../core/ui'
import { hiddenPrice } from '../core/ui/texts/hiddenValue'
import type { ProductRow } from '../core/wire/suppliers'

const priceTag = ({ price, discount }: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest()) return html`<span class="price"><strong>${hiddenPrice()}</strong></span>`
  if (isZeroOrMissing(price)) return showsOldPrice ? html`<span class="price"><s>-</s></span>` : nothing
  return showsOldPrice
    ? priceWithDiscount(price, currencySymbol(), discount)
    : priceWithDiscount(discountedPrice(price, discount), currencySymbol())
}

export const productCard = (product: ProductRow, { showsOldPrice = false } = {}): TemplateResult =>
  productTile({ picture: product.photo, name: product.title, price: priceTag(product, showsOldPrice) })
