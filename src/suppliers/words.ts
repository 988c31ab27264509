// What a product costs, and the sections of a shop, as suppliers and their visitors see them.
import { html, nothing } from 'lit-html'
import { currency, isGuest } from '../core/account'
import { amountOrDash, isZero, netPrice } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { price } from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import { allSectionsId, type Product, type ProductRow, type ShopSection } from '../core/wire/suppliers'

type Priced = Pick<Product, 'price' | 'discount'>

/** In a few characters, for messages too. Guests don't see prices, and some products have none. */
export const formatFinalPrice = (of: Priced) => {
  if (isGuest()) return `** ${currency()}`
  return amountOrDash(netPrice(of.price, of.discount))
}

/** On a shelf of reduced things the price before shows as well. */
export const priceTag = (of: ProductRow, reduced = false) => {
  if (isGuest()) return html`<span class="price"><strong>${redactionMark(formatFinalPrice(of))}</strong></span>`
  if (isZero(of.price)) return reduced ? html`<span class="price"><s>-</s></span>` : nothing
  return reduced ? price(of.price, currency(), of.discount) : price(netPrice(of.price, of.discount), currency())
}

/** The sections to choose from, the general one first. */
export const sectionOptions = (sections: ShopSection[], general: typeof allSectionsId | '') => [
  { value: general, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

export const sectionName = (name: string) =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
