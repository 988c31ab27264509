// A text that stands for a picture, in the colours that its author chose.
import { html } from 'lit-html'
import './items.css'
import { withLineBreaks } from '../core/ui'

export const styles = ['1', '2', '3', '4', '5', '6', '7']

/** Over a picture the text is always white. Without a colour of its own it takes the first, or nobody could read it. */
export const textCard = (text: string, style: string, picture = '') => html`
  <span class="text_card anonnce_style_${!picture && styles.includes(style) ? style : '1'} ${picture ? 'pictured' : ''}">
    ${picture && html`<img src=${picture} alt="" loading="lazy">`} <span dir="auto">${withLineBreaks(text)}</span>
  </span>`
