// Badges, notices, prices and ratings, and messages for screens that are loading or empty.
import { html, nothing, type TemplateResult } from 'lit-html'
import { discountedPrice, formatPrice, isZeroOrMissing } from '../formats/amounts'
import { capitalize } from '../formats/capitalize'
import { toLatinDigits } from '../formats/digits'
import { type ImageUrl, icon, type Tone } from './icon'
import { liveText } from './liveRegion'
import { partOfTotalText, uiText } from './uiTexts'

/** A short text on a coloured background, such as a number of new messages. */
export const badge = (text: string | number | TemplateResult, tone: Tone = 'teal'): TemplateResult =>
  html`<span class="badge tone_${tone}">${typeof text === 'object' ? text : capitalize(`${text}`)}</span>`

export const statusDot = (isOn: boolean, label: string): TemplateResult =>
  html`<span class="dot tone_${isOn ? 'green' : 'red'}" role="img" aria-label=${label}></span>`

export const progressBar = (value: number, max: number, label: string): TemplateResult =>
  html`<progress value=${value} max=${max} aria-label=${label}></progress>`

// ---- Numbers in Arabic texts ----

/** Matches a phone number in its usual format, but not a time or price that follows it. */
const phoneNumber = /(?:\+\d{3}\s?|0)[1-9](?:[\s.-]?\d\d){4}(?=\s)/

// Matches any word in Latin letters or digits, such as a link, an amount or a code. Spaces may separate groups of
// digits, as in "12 345".
const wordCharacter = /[^\s()\p{Lo}]/u // anything but spaces, brackets and Arabic letters
const dialPrefix = /\(\+?\d{1,5}\)\s?(?=\d)/ // "(+212) 5", "(0)6"
const groupSpace = /(?<=[\d°])\s(?=[(\d])/ // "MA64 0117", "N° 12 345"
const anyWord = `(?=\\(?\\+?\\w)(?:${wordCharacter.source}|${dialPrefix.source}|${groupSpace.source})*\\w`

/** Matches the phone numbers and words in a text, except Arabic words. */
const numbersAndWords = new RegExp(`${phoneNumber.source}|${anyWord}`, 'gu')

/**
 * Matches phone numbers, codes, long amounts and dates, because an Arabic text would reverse their groups of digits.
 * Also matches e-mail addresses that begin with a digit. Doesn't match ranges such as "8-12", because Arabic reads them
 * from right to left.
 */
const reversedInArabic = /(\+|\b0)([^\w/:]{0,2}\d){8}|\d(\s?\d){7}|\d-\d+-\d|\b\d{1,3}(\s\d{3})+(?!\d)|^\d.*@/

/** Finds the numbers and e-mail addresses that browsers would display in the wrong order in an Arabic text. */
const findReversedNumbers = (text: string) =>
  // Convert Arabic digits to Latin ones, so that the patterns match them. Their positions stay the same.
  [...toLatinDigits(text).matchAll(numbersAndWords)].filter(([number]) => reversedInArabic.test(number))

/**
 * Marks phone numbers, dates and similar numbers in a text as left-to-right. In Arabic texts, browsers would otherwise
 * show "06 12 34 56 78" as "78 56 34 12 06".
 */
export const markNumbersAsLtr = (text: string): unknown[] => {
  const parts: unknown[] = []
  let position = 0
  for (const match of findReversedNumbers(text)) {
    const start = match.index
    const end = start + match[0].length
    parts.push(text.slice(position, start), html`<bdo dir="ltr">${text.slice(start, end)}</bdo>`)
    position = end
  }
  return [...parts, text.slice(position)]
}

/** Converts a text with line breaks or `<br>`. */
export const lineBreaksToHtml = (text: string): unknown[] =>
  text
    // French puts a space before a colon, for example. Keep lines from beginning with the colon.
    .replace(/ ([:;!?»])/g, '\u00a0$1')
    .split(/\r?\n|<br\s*\/?>/i)
    .map(line => markNumbersAsLtr(line.trim()))
    .map((line, index) => (index === 0 ? line : html`<br>${line}`))

// ---- Notices, and screens without content ----

const noticeIcons = { teal: 'info', red: 'error', orange: 'alert', green: 'check-circle' } as const

interface NoticeOptions {
  title?: unknown
  id?: string
  /**
   * Whether the user should read the notice before anything else. Its attribute `data-first` keeps advertisements from
   * opening. Set this to false for orange and red notices that are always displayed.
   */
  needsAttention?: boolean
}

export const notice = (
  text: unknown,
  tone: keyof typeof noticeIcons = 'teal',
  { title, id, needsAttention = tone === 'red' || tone === 'orange' }: NoticeOptions = {},
): TemplateResult => {
  // For an alert, screen readers interrupt what they are reading. They finish it before they read other notices.
  const isAlert = tone === 'red'
  return html`
    <div id=${id ?? nothing} class="notice tone_${tone}" ?data-first=${needsAttention} role=${isAlert ? 'alert' : nothing}
      ${isAlert ? nothing : liveText()}>
      ${icon(noticeIcons[tone])}
      <div>${title && html`<strong>${title}</strong> `}<p>${text}</p></div>
    </div>`
}

/** `text` explains why the screen is empty. `action` can be a button below it. */
export const emptyState = (
  text: unknown,
  picture: ImageUrl = 'img/webp/Nothing_360-380.png',
  action: unknown = nothing,
): TemplateResult => html`
  <div class="no_content">
    <img src=${picture} alt="" width="180" height="180">
    <p>${text}</p>
    ${action}
  </div>`

export const loadingMessage = (text = uiText('busy')): TemplateResult =>
  html`<div class="no_content"><span class="ring large"></span><p>${liveText(text)}</p></div>`

// ---- Prices and ratings ----

export const strikethroughPrice = (amount: unknown): TemplateResult =>
  html`<s><span class="unseen">${uiText('insteadOf')}</span> ${amount}</s>`

export const priceWithDiscount = (
  full: string | number,
  currency: string,
  discount: string | number = 0,
): TemplateResult => {
  const hasPrice = !isZeroOrMissing(full)
  const hasDiscount = hasPrice && !isZeroOrMissing(discount)
  return html`
    <span class="price">
      ${hasDiscount ? strikethroughPrice(formatPrice(full, currency)) : nothing}
      <strong>${hasPrice ? formatPrice(discountedPrice(full, discount), currency) : '-'}</strong>
    </span>`
}

export const starRating = (value: string | number): TemplateResult => {
  const rating = Math.min(5, Math.max(0, Math.round(Number(value) || 0)))
  return html`
    <span class="stars" role="img" aria-label=${partOfTotalText(rating, 5)}>
      ${Array.from({ length: 5 }, (_, index) => html`<span class=${index < rating ? 'full' : ''}>${icon('star', 16)}</span>`)}
    </span>`
}
