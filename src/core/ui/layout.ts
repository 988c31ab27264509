// The parts that screens are made of: header, cards, tiles, rows and footer.
import { html, nothing, type TemplateResult } from 'lit-html'
import { badge } from './badges'
import { tapHandlerWithPressEffect } from './buttons'
import { type ImageUrl, icon, iconOrImage, isImageUrl, type Tone } from './icon'
import type { IconName } from './icons'
import { uiText } from './texts/uiTexts'
import { markNumbersAsLtr } from './textToHtml'

/** Like `markNumbersAsLtr`, but also accepts a template, and returns it unchanged. */
const textWithLtrNumbers = (text: unknown) => (typeof text === 'string' ? markNumbersAsLtr(text) : text)

// ---- Header ----

interface PageHeaderOptions {
  /** The id of the title element. */
  id?: string
  back?: () => void
  /** An `avatar(…)` of the person or company that the screen is about. */
  leading?: TemplateResult
  actions?: TemplateResult | TemplateResult[]
  subtitle?: unknown
}

export const pageHeader = (
  title: unknown,
  { id, back, leading, actions, subtitle }: PageHeaderOptions = {},
): TemplateResult => html`
  <header class="page_head ${back || leading || actions ? 'compact' : ''}">
    ${back && html`<button type="button" class="round" aria-label=${uiText('back')} @click=${back}>${icon('back')}</button>`}
    ${leading}
    <div class="page_head_text">
      <h1 id=${id ?? nothing} ?hidden=${!title}>${textWithLtrNumbers(title)}</h1>
      ${subtitle ? html`<p>${subtitle}</p>` : nothing}
    </div>
    ${actions && html`<div class="page_head_actions">${actions}</div>`}
  </header>`

// ---- Cards and tiles ----

export const card = (
  content: unknown,
  { id, class: className = '' }: { id?: string; class?: string } = {},
): TemplateResult => html`<section id=${id ?? nothing} class="card ${className}">${content}</section>`

/** For the main information of a screen. */
export const heroCard = (
  content: unknown,
  { picture = 'img/hero-header-1.webp' }: { picture?: ImageUrl } = {},
): TemplateResult => html`<section class="hero"><img src=${picture} alt="">${content}</section>`

interface TileOptions {
  id?: string
  icon: IconName | ImageUrl
  label: unknown
  /** The id of the label element. */
  labelId?: string
  badge?: string | number
  hidden?: boolean
  /** Disables the tile and says so in its label, for features that don't exist yet. */
  unavailable?: boolean
  onTap: (event: Event) => void
}

/** A large button with an icon or a picture above its label. Usually one of several in a `tileGrid`. */
export const tile = ({
  id,
  icon: iconOrAddress,
  label,
  labelId,
  badge: count,
  onTap,
  hidden = false,
  unavailable = false,
}: TileOptions): TemplateResult => {
  const isPicture = isImageUrl(iconOrAddress)
  const unavailableNote = unavailable ? html`<small>${uiText('unavailable')}</small>` : nothing
  return html`
    <button type="button" id=${id ?? nothing} class="tile tone_${unavailable ? 'grey' : 'teal'}" ?hidden=${hidden} ?disabled=${unavailable}
      @click=${tapHandlerWithPressEffect(onTap)}>
      <span class=${isPicture ? 'tile_picture' : 'tile_icon'}>${iconOrImage(iconOrAddress, isPicture ? 56 : 24)}</span>
      <span class="tile_label" id=${labelId ?? nothing}>${label}${unavailableNote}</span>
      ${count ? badge(count, 'red') : nothing}
    </button>`
}

/** Shows two tiles per row, or one if the text is very large. */
export const tileGrid = (content: unknown, { id }: { id?: string } = {}): TemplateResult =>
  html`<div id=${id ?? nothing} class="tiles">${content}</div>`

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
    <img src=${picture || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="240" height="240">
    ${note && html`<small>${note}</small>`} <strong class="clamped">${markNumbersAsLtr(name)}</strong> ${price}
  </span>`

/** Shows two products per row on small phones, and more where there is room. */
export const productGrid = (content: unknown, { id }: { id?: string } = {}): TemplateResult =>
  html`<div id=${id ?? nothing} class="product_grid">${content}</div>`

// ---- Rows and facts ----

interface RowOptions {
  id?: string
  /** What is shown at the start of the row: the name of an icon, the address of a picture, or an `avatar(…)`. */
  leading?: IconName | ImageUrl | TemplateResult
  /** The colour of the leading icon. */
  tone?: Tone
  title: unknown
  text?: unknown
  /**
   * Shown at the end of the row. By default, an arrow if the row can be tapped. Tapping a button in this part doesn't
   * call `onTap`.
   */
  trailing?: unknown
  onTap?: (event: Event) => void
}

const rowPicture = (name: IconName | ImageUrl, tone: Tone) =>
  isImageUrl(name)
    ? html`<img class="avatar" src=${name} alt="">`
    : html`<span class="lead tone_${tone}">${icon(name)}</span>`

export const row = ({ id, leading, tone = 'teal', title, text, trailing, onTap }: RowOptions): TemplateResult => {
  const rowStart = typeof leading === 'string' ? rowPicture(leading, tone) : leading
  const textBelow = text && html`<span class="row_text">${textWithLtrNumbers(text)}</span>`
  const texts = html`<span class="row_title">${textWithLtrNumbers(title)}</span>${textBelow}`
  // With `onTap`, the texts are inside a button, which the style sheet stretches over the whole row.
  const textBlock = onTap
    ? html`<button type="button" class="row_words row_tap" @click=${tapHandlerWithPressEffect(onTap)}>${texts}</button>`
    : html`<div class="row_words">${texts}</div>`
  const arrow = onTap ? icon('chevron-right', 20) : undefined
  const rowEnd = trailing ?? arrow
  return html`
    <div id=${id ?? nothing} class="row">
      ${rowStart}
      ${textBlock}
      ${rowEnd === undefined ? nothing : html`<div class="row_trail">${rowEnd}</div>`}
    </div>`
}

/** Leaves out empty values. */
export const labelledValueList = (values: { id?: string; label: unknown; value: unknown }[]): TemplateResult => html`
  <dl class="fact_list">
    ${values
      .filter(({ value }) => value)
      .map(({ id, label, value }) => html`<div><dt>${label}</dt><dd id=${id ?? nothing}>${value}</dd></div>`)}
  </dl>`

// ---- Footer ----

/** Stays at the bottom of the screen, usually with the main button, such as "Save". */
export const pageFooter = (content: unknown, { id }: { id?: string } = {}): TemplateResult =>
  html`<footer id=${id ?? nothing} class="foot">${content}</footer>`
