// The details on an ad's page, such as its city and its author.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, icon, labelledValueList } from '../core/ui'
import { type Ad, everywhere, type OwnAd } from '../core/wire/ads'

const cityLabel = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string): TemplateResult =>
  html`<span class="ad_city">${icon('pin', 16)} <span>${cityLabel(city)}</span></span>`

export const detailsCard = (ad: Ad, furtherDetails: { id?: string; label: string; value: string }[]) =>
  card(
    labelledValueList([
      { label: Lang_txt[txt.adCity], value: cityLabel(ad.city), id: 'txt_ville' },
      { label: Lang_txt[txt.publicationDate], value: ad.date, id: 'txt_date' },
      { label: Lang_txt[txt.views], value: ad.views, id: 'txt_countAfiche' },
      ...furtherDetails,
    ]),
  )

export const authorDetail = ({ author }: Ad) => ({ label: Lang_txt[txt.author], value: author, id: 'txt_nameuser' })

/** Some stored numbers already have a "+" in front. */
const withPlusSign = (number: string) => number && `+${number.replace(/^\+/, '')}`

export const ownAdDetailsCard = (ownAd: OwnAd) => {
  // Own ads contain the key and the label of the city, and public ads only the label.
  const { key, label } = ownAd.city
  const ad = { ...ownAd, city: key === everywhere ? everywhere : label }
  return detailsCard(ad, [
    authorDetail(ad),
    { label: 'N°', value: ad.id, id: 'txt_tid' },
    { label: Lang_txt[txt.adPhone], value: ad.phone },
    { label: Lang_txt[txt.adWhatsapp], value: withPlusSign(ad.whatsapp) },
    // The button for renewing an ad already contains this date.
    { label: Lang_txt[txt.adEndDate], value: ad.renewable ? '' : ad.end, id: 'txt_dateDell' },
  ])
}
