// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { session } from '../core/storage/stores'
import { button, withLtrNumbers } from '../core/ui'
import { type AdRow, firstStepCodec, type OwnAdRow } from '../core/wire/ads'
import { textCard } from '../items/textCard'
import { cityTag } from './ad'

export const jobCard = ({ title, description = '', figure, photo, city, date }: AdRow) => html`
  <span class="ad_card">
    ${textCard(description, figure, photo)}
    <span class="ad_words">
      <span class="ad_title">${withLtrNumbers(title)}</span> <span class="ad_date">${date}</span> ${cityTag(city)}
    </span>
  </span>`

export const ownCard = ({ title, description = '', figure, photo, city }: OwnAdRow) => html`
  <span class="ad_card own">
    ${photo ? html`<img src=${photo} alt="" loading="lazy">` : nothing}
    <span class="ad_words">
      <span class="ad_title">${withLtrNumbers(title)}</span> ${cityTag(city)} ${textCard(description, photo ? '1' : figure)}
    </span>
  </span>`

/** The card as others will see it, until the author wants pictures instead. */
export const jobCardPreview = (wantPictures: () => void) => {
  if (session.jobAdLook === 'FotoAnnonnce') return
  const { title, style, city } = firstStepCodec.read(session.jobAdCard)
  const choose = () => {
    session.jobAdLook = 'FotoAnnonnce'
    wantPictures()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">
      ${jobCard({ id: '', title, figure: style, city: cityName(city), description: session.jobAdText, photo: '', date: '', time: '' })}
    </div>
    ${button(Lang_txt[txt.chooseOtherImages], choose, { kind: 'secondary', icon: 'images' })}`
}
