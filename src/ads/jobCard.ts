// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { session } from '../core/storage/stores'
import { button, withLtrNumbers } from '../core/ui'
import { type AdRow, firstStepCodec, type OwnAdRow } from '../core/wire/ads'
import { textCard } from '../items/textCard'
import { cityTag } from './adKind'

export const jobCard = ({ title, description = '', figure, photo, city, date }: AdRow) => html`
  <span class="ad_card">
    ${textCard(description, figure, photo)}
    <span class="ad_card_text">
      <span class="ad_title">${withLtrNumbers(title)}</span> <span class="ad_date">${date}</span> ${cityTag(city)}
    </span>
  </span>`

export const ownJobCard = ({ title, description = '', figure, photo, city }: OwnAdRow) => html`
  <span class="ad_card own">
    ${photo ? html`<img src=${photo} alt="" loading="lazy">` : nothing}
    <span class="ad_card_text">
      <span class="ad_title">${withLtrNumbers(title)}</span> ${cityTag(city)} ${textCard(description, photo ? '1' : figure)}
    </span>
  </span>`

/** How a new job ad is displayed: its text on a coloured card, or photos. */
export const jobAdLooks = { card: 'DifoAnnonnce', photos: 'FotoAnnonnce' } as const

/** The card of a new ad as others will see it. Undefined once the user wants to add photos instead. */
export const jobCardPreview = (showPhotoSlots: () => void) => {
  if (session.jobAdLook === jobAdLooks.photos) return
  const { title, style, city } = firstStepCodec.read(session.jobAdCard)
  const ad = { title, city: cityName(city), description: session.jobAdText, figure: style }
  const usePhotos = () => {
    session.jobAdLook = jobAdLooks.photos
    showPhotoSlots()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${jobCard({ ...ad, id: '', photo: '', date: '', time: '' })}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}
