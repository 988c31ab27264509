// The card of a job ad: its text on the background colour that its author chose, or over a photo.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { button, markNumbersAsLtr } from '../core/ui'
import { type AdRow, firstStepCodec, type OwnAdRow } from '../core/wire/ads'
import { textCard } from '../items/textCard'
import { cityTag } from './adPublication'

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

// ---- The preview of a new ad's card, between the form and the photos ----

const looks = { card: 'DifoAnnonnce', photos: 'FotoAnnonnce' }

type NewAd = Record<'title' | 'description' | 'colour' | 'city', string>

export const storeJobPreview = ({ description, ...otherValues }: NewAd): void => {
  session.jobAdLook = looks.card
  session.jobAdCard = firstStepCodec.write(otherValues)
  session.jobAdText = description
}

/** Removes the preview of an earlier ad. */
export const clearJobPreview = (): void => {
  session.jobAdLook = ''
  session.jobAdCard = ''
  session.jobAdText = ''
}

const storedCard = () => {
  const { title, colour, city } = firstStepCodec.read(session.jobAdCard)
  const unknownValues = { id: '', photo: '', date: '', time: '' }
  return jobCard({ title, city: cityName(city), description: session.jobAdText, figure: colour, ...unknownValues })
}

/** Returns undefined once the user has decided to add photos, so that the screen shows the photo slots. */
export const jobCardPreview = (): TemplateResult | undefined => {
  if (session.jobAdLook === looks.photos) return
  const usePhotos = () => {
    session.jobAdLook = looks.photos
    redrawScreen()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${storedCard()}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}
