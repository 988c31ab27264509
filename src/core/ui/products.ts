import { html, nothing, type TemplateResult } from 'lit-html'
import { textOrVide } from '../wire/codec'
import { markNumbersAsLtr } from './textToHtml'

interface ProductTileOptions {
  picture: string
  name: string
  /** A short text above the name. */
  note?: unknown
  /** Usually the result of `priceWithDiscount`. */
  price?: unknown
}

/** The content of a product's button in a `productGrid`. */
export const productTile = ({ picture, name, note, price }: ProductTileOptions): TemplateResult => html`
  <span class="product_tile">
    <img src=${textOrVide.read(picture) || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="240" height="240">
    ${note && html`<small>${note}</small>`} <strong class="clamped">${markNumbersAsLtr(name)}</strong> ${price}
  </span>`

/** Shows two products per row on small phones, and more where there is room. */
export const productGrid = (content: unknown, { id }: { id?: string } = {}): TemplateResult =>
  html`<div id=${id ?? nothing} class="product_grid">${content}</div>`
