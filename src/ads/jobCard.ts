// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { session } from '../core/storage/stores'
import { button, markNumbersAsLtr } from '../core/ui'
import { type AdRow, firstStepCodec, type OwnAdRow } from '../core/wire/ads'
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

/** How a new job ad is displayed: its text on a coloured card, or photos. */
export const jobAdLooks = { card: 'DifoAnnonnce', photos: 'FotoAnnonnce' } as const

/** The new ad from the form on the previous screen. */
const enteredAd = (): AdRow => {
  const { title, colour, city } = firstStepCodec.read(session.jobAdCard)
  const unknownValues = { id: '', photo: '', date: '', time: '' }
  // In job ads, `figure` is the background colour of the card.
  return { title, city: cityName(city), description: session.jobAdText, figure: colour, ...unknownValues }
}

/** Returns undefined once the user has decided to add photos instead, so that the screen shows the photo slots. */
export const jobCardPreview = (onUsePhotosInstead: () => void): TemplateResult | undefined => {
  if (session.jobAdLook === jobAdLooks.photos) return
  const usePhotos = () => {
    session.jobAdLook = jobAdLooks.photos
    onUsePhotosInstead()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${jobCard(enteredAd())}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}
