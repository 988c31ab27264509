// What the supplier's own screens and the shop that customers see have in common: products, and the sections that group them.
import { html, nothing, type TemplateResult } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account/currentAccount'
import { discountedPrice, formatPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import {
  card,
  labelledValueList,
  lineBreaksToHtml,
  markNumbersAsLtr,
  priceWithDiscount,
  productTile,
  select,
} from '../core/ui'
import { photoGallery } from '../core/ui/photoGallery'
import { hiddenPrice } from '../core/ui/texts/hiddenValue'
import { allSectionsId, type Product, type ProductRow, type ShopSection } from '../core/wire/suppliers'

const priceTag = ({ price, discount }: ProductRow, showsOldPrice: boolean): TemplateResult | typeof nothing => {
  if (isGuest()) return html`<span class="price"><strong>${hiddenPrice()}</strong></span>`
  if (isZeroOrMissing(price)) return showsOldPrice ? html`<span class="price"><s>-</s></span>` : nothing
  return showsOldPrice ? priceWithDiscount(price, discount) : priceWithDiscount(discountedPrice(price, discount))
}

export const productCard = (product: ProductRow, { showsOldPrice = false } = {}): TemplateResult =>
  productTile({ picture: product.photo, name: product.title, price: priceTag(product, showsOldPrice) })

const priceFact = (id: string, label: string, price: string) => ({
  id,
  label,
  value: isGuest() ? hiddenPrice() : price,
})

const descriptionCard = (description: string) =>
  card(html`<h2>${Lang_txt[txt.descriptionHeading]}</h2><p id="txt_discription">${lineBreaksToHtml(description)}</p>`)

export const productDetails = (
  { title, description, price, discount, photo, photos }: Product,
  furtherFacts: { id: string; label: string; value: string }[] = [],
): TemplateResult => html`
  ${photoGallery({ name: title, pictures: [photo, ...photos] })}
  <h2 id="txt_name" class="product_name">${markNumbersAsLtr(title)}</h2>
  ${card(
    labelledValueList([
      priceFact('txt_Prix', Lang_txt[txt.reducedPrice], formatPriceOrDash(discountedPrice(price, discount))),
      priceFact('txt_Prixsld', Lang_txt[txt.reduction], isZeroOrMissing(price) ? '' : formatPrice(discount || 0)),
      ...furtherFacts,
    ]),
  )}
  ${description ? descriptionCard(description) : nothing}`

// ---- Sections ----

/** "General" comes first. It means all sections (`allSectionsId`) in a filter, and no section ('') in the form. */
export const sectionOptions = (sections: ShopSection[], generalValue: typeof allSectionsId | '') => [
  { value: generalValue, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

export const sectionFilter = (sections: ShopSection[], selectedId: string, onChange: (id: string) => void) =>
  select({
    id: 'idselectClassPro',
    label: Lang_txt[txt.sections],
    icon: 'filter',
    value: selectedId,
    options: sectionOptions(sections, allSectionsId),
    onChange,
  })
