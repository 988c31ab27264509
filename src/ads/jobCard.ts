// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing, type TemplateResult } from 'lit-html'
import { markNumbersAsLtr } from '../core/ui'
import type { AdRow, OwnAdRow } from '../core/wire/ads'
import { textCard } from '../items/textCard'
import { cityTag } from './adDetails'

export const jobCard = ({ title, description = '', figure: colour, photo, city, date }: AdRow): TemplateResult => html`
  <span class="ad_card">
    ${textCard(description, colour, photo)}
    <span class="ad_card_text">
      <span class="ad_title">${markNumbersAsLtr(title)}</span> <span class="ad_date">${date}</span> ${cityTag(city)}
    </span>
  </span>`

/** Next to a photo, the text always has the first of the seven colours. */
export const textBackgroundColour = ({ photo, figure: selectedColour }: Pick<AdRow, 'photo' | 'figure'>): string =>
  photo ? '1' : selectedColour

export const ownJobCard = (ad: OwnAdRow): TemplateResult => {
  const { title, description = '', photo, city } = ad
  return html`
    <span class="ad_card own">
      ${photo ? html`<img src=${photo} alt="" loading="lazy">` : nothing}
      <span class="ad_card_text">
        <span class="ad_title">${markNumbersAsLtr(title)}</span> ${cityTag(city)} ${textCard(description, textBackgroundColour(ad))}
      </span>
    </span>`
}
