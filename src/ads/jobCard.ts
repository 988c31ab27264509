// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { session } from '../core/storage/stores'
import { button, withLtrNumbers } from '../core/ui'
import { type AdRow, firstStepCodec, type OwnAdRow } from '../core/wire/ads'
import { textCard } from '../items/textCard'
import { cityTag } from './adKind'

/**
 * Returns the card of a job ad in the list of all ads. `figure` is the style of the card, which determines its colour.
 */
export const jobCard = ({ title, description = '', figure, photo, city, date }: AdRow): TemplateResult => html`
  <span class="ad_card">
    ${textCard(description, figure, photo)}
    <span class="ad_card_text">
      <span class="ad_title">${withLtrNumbers(title)}</span> <span class="ad_date">${date}</span> ${cityTag(city)}
    </span>
  </span>`

/** Returns the card of a job ad in the list of the account's own ads. */
export const ownJobCard = ({ title, description = '', figure, photo, city }: OwnAdRow): TemplateResult => {
  // Next to a photo, the text always has the first colour. Without a photo, it has the colour that the author chose.
  const textStyle = photo ? '1' : figure
  return html`
    <span class="ad_card own">
      ${photo ? html`<img src=${photo} alt="" loading="lazy">` : nothing}
      <span class="ad_card_text">
        <span class="ad_title">${withLtrNumbers(title)}</span> ${cityTag(city)} ${textCard(description, textStyle)}
      </span>
    </span>`
}

/** How a new job ad is displayed: its text on a coloured card, or photos. */
export const jobAdLooks = { card: 'DifoAnnonnce', photos: 'FotoAnnonnce' } as const

/**
 * Returns a preview of a new job ad's card, with a button to add photos instead. Once the user has tapped this button,
 * returns undefined, so that the screen shows the photo slots.
 */
export const jobCardPreview = (showPhotoSlots: () => void): TemplateResult | undefined => {
  if (session.jobAdLook === jobAdLooks.photos) return
  // The form, which was the previous screen, has stored the ad's text, colour and city.
  const { title, style, city } = firstStepCodec.read(session.jobAdCard)
  const enteredValues = { title, city: cityName(city), description: session.jobAdText, figure: style }
  const newAd = { ...enteredValues, id: '', photo: '', date: '', time: '' }
  const usePhotos = () => {
    session.jobAdLook = jobAdLooks.photos
    showPhotoSlots()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${jobCard(newAd)}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}
