// A card that shows a text on the background colour that its author chose, or over a photo.
import { html, type TemplateResult } from 'lit-html'
import './items.css'
import { lineBreaksToHtml } from '../core/ui'

/** The codes of the background colours. The style sheet defines a colour for each code. */
export const textCardColours = ['1', '2', '3', '4', '5', '6', '7']

/** Replaces a missing or unknown colour with the first one, because the card's white text needs a dark background. */
const validColour = (colour: string) => (textCardColours.includes(colour) ? colour : '1')

/** A photo covers the background, so any colour will do. */
const colourBehindPhoto = '1'

/** Returns a card with white text on a coloured background, or on the photo if there is one. */
export const textCard = (text: string, colour: string, photo = ''): TemplateResult => {
  const backgroundColour = photo ? colourBehindPhoto : validColour(colour)
  return html`
    <span class="text_card anonnce_style_${backgroundColour} ${photo ? 'over_photo' : ''}">
      ${photo && html`<img src=${photo} alt="" loading="lazy">`} <span dir="auto">${lineBreaksToHtml(text)}</span>
    </span>`
}
