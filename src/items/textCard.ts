// A card that shows a text on the background colour that its author chose, or over a photo.
import { html, type TemplateResult } from 'lit-html'
import './items.css'
import { withLineBreaks } from '../core/ui'

export const textCardStyles = ['1', '2', '3', '4', '5', '6', '7']

/**
 * Returns a card with a white text on the background colour of this style, or over the photo if there is one. Without a
 * valid style, the card gets the first colour, because the text needs a dark background.
 */
export const textCard = (text: string, style: string, photo = ''): TemplateResult => {
  // A photo covers the background colour, so the style makes no difference there.
  const shownStyle = !photo && textCardStyles.includes(style) ? style : '1'
  return html`
    <span class="text_card anonnce_style_${shownStyle} ${photo ? 'over_photo' : ''}">
      ${photo && html`<img src=${photo} alt="" loading="lazy">`} <span dir="auto">${withLineBreaks(text)}</span>
    </span>`
}
