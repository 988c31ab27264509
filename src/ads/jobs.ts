// Job ads, from people who look for work or staff. Their text is shown on a coloured card, so they need no photo.
import { html, nothing } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { markNumbersAsLtr } from '../core/ui'
import { photoGallery } from '../core/ui/photoGallery'
import { jobAdRequests, type OwnAd } from '../core/wire/ads'
import { jobRights } from '../core/wire/rights'
import type { Publication } from '../items/publication'
import { textCard } from '../items/textCard'
import { adScreensForAdvertisers, adScreensForProfessionals, defineAdKind } from './adPublication'
import { jobCard, jobCardPreview, ownJobCard, textBackgroundColour } from './jobCard'

const jobs = defineAdKind({
  code: 'JOBESTAGE',
  requests: jobAdRequests,
  sectionKey: 'hasJobs',
  title: () => Lang_txt[txt.jobAds],
  picture: 'img/plus/jobestage.png',
  publicCard: jobCard,
  ownCard: ownJobCard,
  createForm: async (ad?: OwnAd) => (await import('./jobForm')).jobAdForm(ad),
  previewWithoutPhotos: jobCardPreview,
  mainContent: ad => {
    const { title, description, photo, photos: otherPhotos } = ad
    return html`
      <h2 id="txt_name" class="ad_name">${markNumbersAsLtr(title)}</h2>
      <div class="job_ad_text">${textCard(description, textBackgroundColour(ad))}</div>
      ${photo ? photoGallery({ name: title, pictures: [photo, ...otherPhotos] }) : nothing}`
  },
})

export const advertiserPublication: Publication = {
  kind: jobs,
  place: adScreensForAdvertisers('HomeAplication_Anonnce_jobe_stage_p1', { jobs: true }),
}

export const professionalPublication: Publication = {
  kind: jobs,
  place: adScreensForProfessionals('JOBESTAGE', {
    homeScreen: 'HomeAplication_p7',
    screenPrefix: 'HomeAplication_p7-JobeStageArticle_',
    requiredRight: jobRights.enter,
    photoLimit: () => 4,
    acceptsNotificationParams: true,
  }),
}
