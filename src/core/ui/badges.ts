// Badges, prices and ratings, which are displayed beside a text.
import { html, nothing, type TemplateResult } from 'lit-html'
import { discountedPrice, formatPrice, formatPriceOrDash, isZeroOrMissing } from '../formats/amounts'
import { capitalize } from '../formats/strings'
import { icon, type Tone } from './icon'
import { partOfTotalText, uiText } from './texts/uiTexts'

/** A short text on a coloured background, such as a number of new messages. */
export const badge = (text: string | number | TemplateResult, tone: Tone = 'teal'): TemplateResult =>
  html`<span class="badge tone_${tone}">${typeof text === 'object' ? text : capitalize(`${text}`)}</span>`

export const statusDot = (isOn: boolean, label: string): TemplateResult =>
  html`<span class="dot tone_${isOn ? 'green' : 'red'}" role="img" aria-label=${label}></span>`

export const progressBar = (value: number, max: number, label: string): TemplateResult =>
  html`<progress value=${value} max=${max} aria-label=${label}></progress>`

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
