// The card of a new job ad, which the step after the form shows until the user decides to add photos instead.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { session } from '../core/storage/stores'
import { button } from '../core/ui'
import { firstStepCodec } from '../core/wire/ads'
import { jobCard } from './jobCard'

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
export const jobCardPreview = (onUsePhotosInstead: () => void): TemplateResult | undefined => {
  if (session.jobAdLook === looks.photos) return
  const usePhotos = () => {
    session.jobAdLook = looks.photos
    onUsePhotosInstead()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${storedCard()}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}
