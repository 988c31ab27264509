// Ads for second-hand items. Unlike job ads, they can have a price.
import { html, nothing } from 'lit-html'
import { formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, lineBreaksToHtml, markNumbersAsLtr } from '../core/ui'
import { photoGallery } from '../core/ui/photoGallery'
import { type AdRow, type OwnAd, type OwnAdRow, secondHandAdRequests } from '../core/wire/ads'
import { secondHandRights } from '../core/wire/rights'
import type { Publication } from '../items/publication'
import { adScreensForAdvertisers, adScreensForProfessionals, cityTag, defineAdKind } from './adPublication'

const price = (amount: string, label: unknown = nothing) =>
  html`<strong class="ad_price">${label}${formatPriceOrDash(amount)}</strong>`

/** A missing price is displayed as a dash, so the label "Price" explains it. */
const labelledPrice = (amount: string) => {
  const label = isZeroOrMissing(amount) ? `${Lang_txt[txt.adPrice]}\u00a0: ` : nothing
  return price(amount, label)
}

const cardPhoto = (address: string) => html`<img src=${address || 'img/webp/nofoto.webp'} alt="" loading="lazy">`

const secondHandCard = ({ title, figure: amount, photo, city, date }: AdRow) => html`
  <span class="ad_card second_hand">
    ${cardPhoto(photo)}
    <span class="ad_card_text">
      <span class="ad_title clamped">${markNumbersAsLtr(title)}</span> ${price(amount)} ${cityTag(city)}
      <span class="ad_date">${date}</span>
    </span>
  </span>`

const ownSecondHandCard = ({ title, figure: amount, photo, city }: OwnAdRow) => html`
  <span class="ad_card own">
    ${cardPhoto(photo)}
    <span class="ad_card_text"><span class="ad_title">${markNumbersAsLtr(title)}</span> ${price(amount)} ${cityTag(city)}</span>
  </span>`

const descriptionCard = (text: string) =>
  text && card(html`<h2>${Lang_txt[txt.descriptionHeading]}</h2><p id="txt_i8">${lineBreaksToHtml(text)}</p>`)

const secondHand = defineAdKind({
  code: 'DERIRIRIVERIV',
  requests: secondHandAdRequests,
  sectionKey: 'hasSecondHand',
  title: () => Lang_txt[txt.buyAndSell],
  picture: 'img/plus/deriririveriv.png',
  publicCard: secondHandCard,
  ownCard: ownSecondHandCard,
  createForm: async (ad?: OwnAd) => (await import('./secondHandForm')).secondHandAdForm(ad),
  mainContent: ad => html`
    ${photoGallery({ name: ad.title, pictures: [ad.photo, ...ad.photos] })}
    <h2 id="txt_name" class="ad_name">${markNumbersAsLtr(ad.title)}</h2>
    ${labelledPrice(ad.figure)} ${descriptionCard(ad.description)}`,
})

export const advertiserPublication: Publication = {
  kind: secondHand,
  place: adScreensForAdvertisers('HomeAplication_Anonnce_bonne_occasion_p1'),
}

export const professionalPublication: Publication = {
  kind: secondHand,
  place: adScreensForProfessionals('DERIRIRIVERIV', {
    homeScreen: 'HomeAplication_p4',
    screenPrefix: 'HomeAplication_p4-DerirIriverivArticle_',
    requiredRight: secondHandRights.enter,
  }),
}
