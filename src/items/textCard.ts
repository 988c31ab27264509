// A card that shows a text on the background colour that its author chose, or over a photo.
import { html } from 'lit-html'
import './items.css'
import { withLineBreaks } from '../core/ui'

export const textCardStyles = ['1', '2', '3', '4', '5', '6', '7']

/** The text is always white, even over a photo. An unknown style gets the first colour, to keep the text readable. */
export const textCard = (text: string, style: string, photo = '') => {
  const shownStyle = !photo && textCardStyles.includes(style) ? style : '1'
  return html`
    <span class="text_card anonnce_style_${shownStyle} ${photo ? 'over_photo' : ''}">
      ${photo && html`<img src=${photo} alt="" loading="lazy">`} <span dir="auto">${withLineBreaks(text)}</span>
    </span>`
}
