// The details of a product: photos, price and description, for its supplier and for customers.
import { html, nothing, type TemplateResult } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account'
import { discountedPrice, formatPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, labelledValueList, lineBreaksToHtml, markNumbersAsLtr } from '../core/ui'
import { photoGallery } from '../core/ui/photoGallery'
import { hiddenPrice } from '../core/ui/texts/hiddenValue'
import type { Product } from '../core/wire/suppliers'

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
