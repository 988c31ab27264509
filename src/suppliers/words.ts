// Prices of products and names of shop sections, as suppliers and customers see them.
import { html, nothing } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { formatPriceOrDash, isZeroOrMissing, netPrice } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { price } from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import { allSectionsId, type Product, type ProductRow, type ShopSection } from '../core/wire/suppliers'

type Priced = Pick<Product, 'price' | 'discount'>

/** The final price as plain text, also for messages. Hidden from guests, and "-" for products without a price. */
export const formatFinalPrice = (of: Priced) => {
  if (isGuest()) return `** ${currencySymbol()}`
  return formatPriceOrDash(netPrice(of.price, of.discount))
}

/** The price in a list of products. With `reduced`, the price before the discount is shown as well. */
export const priceTag = (of: ProductRow, reduced = false) => {
  if (isGuest()) return html`<span class="price"><strong>${redactionMark(formatFinalPrice(of))}</strong></span>`
  if (isZeroOrMissing(of.price)) return reduced ? html`<span class="price"><s>-</s></span>` : nothing
  return reduced
    ? price(of.price, currencySymbol(), of.discount)
    : price(netPrice(of.price, of.discount), currencySymbol())
}

/** The sections to choose from, the general one first. */
export const sectionOptions = (sections: ShopSection[], general: typeof allSectionsId | '') => [
  { value: general, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

export const sectionName = (name: string) =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
