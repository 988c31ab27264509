// A card that shows a text on the background colour that its author chose, or over a photo.
import { html, type TemplateResult } from 'lit-html'
import './items.css'
import { withLineBreaks } from '../core/ui'

/** The codes of the background colours. The style sheet defines a colour for each code. */
export const textCardColours = ['1', '2', '3', '4', '5', '6', '7']

/** Returns a card with a white text on a background colour, or over the photo if there is one. */
export const textCard = (text: string, colour: string, photo = ''): TemplateResult => {
  const isValidColour = textCardColours.includes(colour)
  // A missing or unknown colour is replaced by the first one, because white text needs a dark background. Cards with a
  // photo have no visible background, so they all get the first colour.
  const usedColour = isValidColour && !photo ? colour : '1'
  return html`
    <span class="text_card anonnce_style_${usedColour} ${photo ? 'over_photo' : ''}">
      ${photo && html`<img src=${photo} alt="" loading="lazy">`} <span dir="auto">${withLineBreaks(text)}</span>
    </span>`
}
