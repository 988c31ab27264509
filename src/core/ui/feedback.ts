// Badges, notices, prices and ratings, messages for screens that are loading or empty, and the states of requests.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { discountedPrice, formatPrice, formatPriceOrDash, isZeroOrMissing } from '../formats/amounts'
import { capitalize } from '../formats/strings'
import { outcomes } from '../wire/codec'
import { type ImageUrl, icon, type Tone } from './icon'
import { liveText } from './screenReaders'
import { partOfTotalText, uiText } from './texts/uiTexts'

/** A short text on a coloured background, such as a number of new messages. */
export const badge = (text: string | number | TemplateResult, tone: Tone = 'teal'): TemplateResult =>
  html`<span class="badge tone_${tone}">${typeof text === 'object' ? text : capitalize(`${text}`)}</span>`

export const statusDot = (isOn: boolean, label: string): TemplateResult =>
  html`<span class="dot tone_${isOn ? 'green' : 'red'}" role="img" aria-label=${label}></span>`

export const progressBar = (value: number, max: number, label: string): TemplateResult =>
  html`<progress value=${value} max=${max} aria-label=${label}></progress>`

// ---- Notices, and screens without content ----

const noticeIcons = { teal: 'info', red: 'error', orange: 'alert', green: 'check-circle' } as const

interface NoticeOptions {
  title?: unknown
  id?: string
}

export const notice = (
  text: unknown,
  tone: keyof typeof noticeIcons = 'teal',
  { title, id }: NoticeOptions = {},
): TemplateResult => {
  // For an alert, screen readers interrupt what they are reading. They finish it before they read other notices.
  const isAlert = tone === 'red'
  return html`
    <div id=${id ?? nothing} class="notice tone_${tone}" role=${isAlert ? 'alert' : nothing}
      ${isAlert ? nothing : liveText()}>
      ${icon(noticeIcons[tone])}
      <div>${title && html`<strong>${title}</strong> `}<p>${text}</p></div>
    </div>`
}

/** `text` explains why the screen is empty. */
export const emptyState = (text: unknown, picture: ImageUrl = 'img/webp/Nothing_360-380.png'): TemplateResult => html`
  <div class="no_content">
    <img src=${picture} alt="" width="180" height="180">
    <p>${text}</p>
  </div>`

export const loadingMessage = (): TemplateResult =>
  html`<div class="no_content"><span class="ring large"></span><p>${liveText(uiText('busy'))}</p></div>`

/** For users who prefer reduced motion, the style sheet shows the text instead of the spinner. */
export const spinner = (): TemplateResult =>
  html`<span class="ring large"></span><span class="ring_words">${liveText(uiText('busy'))}</span>`

// ---- Icons for the state of a request: in progress, done, refused or failed ----

const stateIcons = {
  busy: html`<span class="ring"></span>`,
  [outcomes.done]: icon('check-circle', 24),
  [outcomes.refused]: icon('ban', 24),
  error: icon('exclamation', 24),
}
const stateLabels = { busy: 'busy', [outcomes.done]: 'done', [outcomes.refused]: 'refused', error: 'error' } as const

export const noStateIcon = outcomes.nothingToDo

export type StateIconKind = keyof typeof stateIcons | typeof noStateIcon

export interface StateIconOptions {
  /** For coloured buttons and switches. By default, the icon has the colour of the text. */
  isWhite?: boolean
}

export const iconForRequestState = (
  kind: StateIconKind,
  { isWhite = false }: StateIconOptions = {},
): TemplateResult | typeof nothing => {
  if (kind === noStateIcon) return nothing
  const classes = `state_icon ${isWhite ? 'white' : ''}`
  return html`<span class=${classes} role="img" aria-label=${liveText(uiText(stateLabels[kind]))}>${stateIcons[kind]}</span>`
}

export const showRequestStateIcon = (slot: Element, kind: StateIconKind, options?: StateIconOptions): void => {
  const content = document.createDocumentFragment()
  if (kind !== noStateIcon) render(iconForRequestState(kind, options), content)
  slot.replaceChildren(content)
}

const kindsByDocumentedName = new Map<string, StateIconKind>([
  ['ajax', 'busy'],
  ['on', outcomes.done],
  ['off', outcomes.refused],
  ['erorr', 'error'],
  ['vide', noStateIcon],
])

/** `name` is the icon's name in the platform's documentation, for example "on", or "on2" for the white version. */
export const showStateIconById = (elementId: string, name: string): void => {
  const slot = document.getElementById(elementId)
  const kind = kindsByDocumentedName.get(name.replace(/2$/, ''))
  // The spinner is the exception: "ajax" is white, and "ajax2" has the colour of the text.
  const isWhite = ['ajax', 'on2', 'off2', 'erorr2'].includes(name)
  if (slot && kind) showRequestStateIcon(slot, kind, { isWhite })
}

// ---- Prices and ratings ----

export const priceWithDiscount = (price: string, discount = ''): TemplateResult => {
  const hasDiscount = !isZeroOrMissing(price) && !isZeroOrMissing(discount)
  return html`
    <span class="price">
      ${hasDiscount ? html`<s><span class="unseen">${uiText('insteadOf')}</span> ${formatPrice(price)}</s>` : nothing}
      <strong>${formatPriceOrDash(hasDiscount ? discountedPrice(price, discount) : price)}</strong>
    </span>`
}

export const starRating = (value: string | number): TemplateResult => {
  const rating = Math.min(5, Math.max(0, Math.round(Number(value) || 0)))
  return html`
    <span class="stars" role="img" aria-label=${partOfTotalText(rating, 5)}>
      ${Array.from({ length: 5 }, (_, index) => html`<span class=${index < rating ? 'full' : ''}>${icon('star', 16)}</span>`)}
    </span>`
}

// Exported under the name that the platform's documentation uses.
export { showStateIconById as function_StateForm }
