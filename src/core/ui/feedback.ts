// How a screen speaks to the person: small marks, notices, and what stands there when there is no content.
import { html, nothing, type TemplateResult } from 'lit-html'
import { formatPrice, isZero, netPrice } from '../formats/amounts'
import { capitalize } from '../formats/capitalize'
import { toLatinDigits } from '../formats/digits'
import { type ImageUrl, icon, type Tone } from './icon'
import { liveText } from './liveRegion'
import { outOf, uiText } from './uiTexts'

export const badge = (text: string | number | TemplateResult, tone: Tone = 'teal') =>
  html`<span class="badge tone_${tone}">${typeof text === 'object' ? text : capitalize(`${text}`)}</span>`

/** A mark for something that can only be seen here, not switched. The label says what it shows. */
export const statusDot = (on: boolean, label: string) =>
  html`<span class="dot tone_${on ? 'green' : 'red'}" role="img" aria-label=${label}></span>`

/** How far something has come, `value` out of `max`. */
export const progress = (value: number, max: number, label: string) =>
  html`<progress value=${value} max=${max} aria-label=${label}></progress>`

/** A phone number as most people write it. The hours or the price behind it stand for themselves. */
const phone = /(?:\+\d{3}\s?|0)[1-9](?:[\s.-]?\d\d){4}(?=\s)/

// Any other word is made of signs that are no Arabic letters, like a link, and goes on to the digits behind it.
const sign = /[^\s()\p{Lo}]/u
const prefix = /\(\+?\d{1,5}\)\s?(?=\d)/ // "(+212) 5", "(0)6"
const gap = /(?<=[\d°])\s(?=[(\d])/ // "MA64 0117", "N° 12 345"
const wholeWord = `(?=\\(?\\+?\\w)(?:${sign.source}|${prefix.source}|${gap.source})*\\w`

const words = new RegExp(`${phone.source}|${wholeWord}`, 'gu')

/** A phone number, a code, an amount or a date, and no range; or a mail address that begins with digits. */
const inGroups = /(\+|\b0)([^\w/:]{0,2}\d){8}|\d(\s?\d){7}|\d-\d+-\d|\b\d{1,3}(\s\d{3})+(?!\d)|^\d.*@/

/** Among Arabic words the groups of a number would stand in reverse, and whoever reads it would dial a wrong one. */
export const withLtrNumbers = (text: string) => {
  const parts: unknown[] = []
  let end = 0
  for (const { 0: found, index } of toLatinDigits(text).matchAll(words)) {
    if (!inGroups.test(found)) continue
    parts.push(text.slice(end, index))
    end = index + found.length
    parts.push(html`<bdo dir="ltr">${text.slice(index, end)}</bdo>`)
  }
  return [...parts, text.slice(end)]
}

/** A text with its line breaks; the tables write them as <br>. No line begins with the mark that ends a sentence. */
export const withLineBreaks = (text: string) =>
  text
    .replace(/ ([:;!?»])/g, '\u00a0$1')
    .split(/\r?\n|<br\s*\/?>/i)
    .map(line => withLtrNumbers(line.trim()))
    .map((line, at) => (at ? html`<br>${line}` : line))

const noticeIcons = { teal: 'info', red: 'error', orange: 'alert', green: 'check-circle' } as const

interface Notice {
  title?: unknown
  id?: string
  /** Whether it has to be read before anything else. What is orange or red has to, unless it stands there for good. */
  first?: boolean
}

/** Says something that the person has to know: to the eye, and to the ear when it comes. */
export const notice = (
  text: unknown,
  tone: keyof typeof noticeIcons = 'teal',
  { title, id, first = tone === 'red' || tone === 'orange' }: Notice = {},
) => html`
  <div id=${id ?? nothing} class="notice tone_${tone}" ?data-first=${first}
    role=${tone === 'red' ? 'alert' : nothing} ${tone === 'red' ? nothing : liveText()}>
    ${icon(noticeIcons[tone])}
    <div>${title && html`<strong>${title}</strong> `}<p>${text}</p></div>
  </div>`

export const emptyState = (
  text: unknown,
  picture: ImageUrl = 'img/webp/Nothing_360-380.png',
  more: unknown = nothing,
) => html`
  <div class="still">
    <img src=${picture} alt="" width="180" height="180">
    <p>${text}</p>
    ${more}
  </div>`

export const loadingState = (text = uiText('busy')) =>
  html`<div class="still"><span class="ring large"></span><p>${liveText(text)}</p></div>`

/** What something cost before. */
export const oldPrice = (amount: unknown) => html`<s><span class="unseen">${uiText('insteadOf')}</span> ${amount}</s>`

/** A price in its currency, or a dash when there is none; with a discount, the old one struck through above the new one. */
export const price = (full: string | number, currency: string, discount: string | number = 0) => html`
  <span class="price">
    ${isZero(full) || isZero(discount) ? nothing : oldPrice(formatPrice(full, currency))}
    <strong>${isZero(full) ? '-' : formatPrice(netPrice(full, discount), currency)}</strong>
  </span>`

/** How good something is, from 0 to 5. */
export const stars = (value: string | number) => {
  const full = Math.min(5, Math.max(0, Math.round(Number(value) || 0)))
  return html`
    <span class="stars" role="img" aria-label=${outOf(full, 5)}>
      ${Array.from({ length: 5 }, (_, at) => html`<span class=${at < full ? 'full' : ''}>${icon('star', 16)}</span>`)}
    </span>`
}
