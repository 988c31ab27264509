// The details of an ad, for its public page and for its owner's page.
import { html, type TemplateResult } from 'lit-html'
import './ads.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, icon, labelledValueList, lineBreaksToHtml } from '../core/ui'
import { type Ad, everywhere, type OwnAd } from '../core/wire/ads'

/** The details that both pages can display. */
export type AdDetails = Omit<Ad, 'account' | 'phone' | 'whatsapp'>

const cityLabel = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string): TemplateResult =>
  html`<span class="ad_city">${icon('pin', 16)} <span>${cityLabel(city)}</span></span>`

export const descriptionCard = (text: string) =>
  text && card(html`<h2>${Lang_txt[txt.descriptionHeading]}</h2><p id="txt_i8">${lineBreaksToHtml(text)}</p>`)

const commonFacts = ({ city, date, views }: AdDetails) => [
  { label: Lang_txt[txt.adCity], value: cityLabel(city), id: 'txt_ville' },
  { label: Lang_txt[txt.publicationDate], value: date, id: 'txt_date' },
  { label: Lang_txt[txt.views], value: views, id: 'txt_countAfiche' },
]

const authorFact = ({ author }: AdDetails) => ({ label: Lang_txt[txt.author], value: author, id: 'txt_nameuser' })

export const publicFactsCard = (ad: AdDetails, { showsAuthor }: { showsAuthor: boolean }) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      ...(showsAuthor ? [authorFact(ad)] : []),
      { label: Lang_txt[txt.adEndDate], value: ad.end, id: 'txt_dateDell' },
    ]),
  )

/** Some stored numbers already have a "+" in front. */
const withPlusSign = (number: string) => number && `+${number.replace(/^\+/, '')}`

/** Contact numbers that the ad doesn't have are left out. */
export const ownFactsCard = (ad: AdDetails, { phone, whatsapp }: Pick<OwnAd, 'phone' | 'whatsapp'>) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      authorFact(ad),
      { label: 'N°', value: ad.id, id: 'txt_tid' },
      { label: Lang_txt[txt.adPhone], value: phone },
      { label: Lang_txt[txt.adWhatsapp], value: withPlusSign(whatsapp) },
    ]),
  )
