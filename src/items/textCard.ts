// A card that shows a text on the background colour that its author chose, or over a photo.
import { html, type TemplateResult } from 'lit-html'
import './items.css'
import { lineBreaksToHtml } from '../core/ui'

/** The codes of the background colours. The style sheet defines a colour for each code. */
export const textCardColours = ['1', '2', '3', '4', '5', '6', '7']

export const textCard = (text: string, colour: string, photo = ''): TemplateResult => html`
  <span class="text_card anonnce_style_${colour} ${photo ? 'over_photo' : ''}">
    ${photo && html`<img src=${photo} alt="" loading="lazy">`} <span dir="auto">${lineBreaksToHtml(text)}</span>
  </span>`
