// Job ads: somebody looks for work or for people. Their words are the picture; photos are a choice.
import { html, nothing } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import { photos } from '../core/ui/photos'
import { jobVerbs } from '../core/wire/ads'
import type { Publication } from '../items/publication'
import { textCard } from '../items/textCard'
import { adKind } from './ad'
import { jobCard, ownCard, preview } from './jobCard'
import { forAdvertisers, forProfessionals } from './places'

const jobs = adKind('JOBESTAGE', {
  verbs: jobVerbs,
  title: () => Lang_txt[72],
  picture: 'img/plus/jobestage.png',
  card: jobCard,
  ownCard,
  form: async () => (await import('./jobForm')).jobForm(),
  instead: preview,
  body: ({ title, description, figure, photo, photos: more }) => html`
    <h2 id="txt_name" class="ad_name">${title}</h2>
    <div class="ad_says">${textCard(description, photo ? '1' : figure)}</div>
    ${photo ? photos({ name: title, pictures: [photo, ...more] }) : nothing}`,
})

export const advertised: Publication = {
  kind: jobs,
  place: forAdvertisers('HomeAplication_Anonnce_jobe_stage_p1', { jobs: true }),
  heading: () => Lang_txt[92],
}

export const inSections: Publication = {
  kind: jobs,
  place: forProfessionals('HomeAplication_p7', '-JobeStageArticle_'),
  right: 'spopannoncesemploi_ny',
  slots: () => 4,
}
