// Ads for second-hand items. Unlike job ads, they can have a price.
import { html } from 'lit-html'
import { currencySymbol } from '../core/account/currentAccount'
import { formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { cleanText } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, field, lineBreaksToHtml, markNumbersAsLtr } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { photoGallery } from '../core/ui/photoGallery'
import { type Ad, type AdInput, type AdRow, type OwnAd, type OwnAdRow, secondHandAdRequests } from '../core/wire/ads'
import { secondHandRights } from '../core/wire/rights'
import type { ItemForm } from '../items/publication'
import { cityTag, ownAdDetailsCard } from './adDetails'
import { type AdItemKind, type AdPublication, advertiserPlace, commonFields, professionalPlace } from './adPublication'
import { createCityAndContactFields } from './cityAndContactFields'

// ---- The card in lists, and the ad's page ----

const price = (amount: string) => html`<strong class="ad_price">${formatPriceOrDash(amount)}</strong>`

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

const secondHandContent = (ad: Ad | OwnAd) => html`
  ${photoGallery({ name: ad.title, pictures: [ad.photo, ...ad.photos] })}
  <h2 id="txt_name" class="ad_name">${markNumbersAsLtr(ad.title)}</h2>
  <p>${Lang_txt[txt.adPrice]}\u00a0: ${price(ad.figure)}</p>
  ${descriptionCard(ad.description)}`

// ---- The form ----

/** The fields only change variables, because the form's screen redraws itself after each change. */
const createSecondHandForm = (ad?: OwnAd): ItemForm<AdInput> => {
  let title = ad?.title ?? ''
  let description = ad?.description ?? ''
  let price = ad && !isZeroOrMissing(ad.figure) ? ad.figure : ''
  const { citySelect, contactsCard, cityAndContacts } = createCityAndContactFields(ad)

  return {
    requiredText: () => title,
    minLength: 4,
    values: () => ({ title, description, figure: price || '0', ...cityAndContacts() }),
    view: () => [
      card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        field({
          id: 'txt_i3',
          label: Lang_txt[txt.title],
          value: title,
          maxlength: 65,
          onInput: typed => {
            title = cleanText(typed)
          },
        }),
        field({
          id: 'txt_i8',
          label: Lang_txt[txt.description],
          value: description,
          multiline: true,
          maxlength: 600,
          onInput: typed => {
            description = cleanText(typed)
          },
        }),
        amountField({
          id: 'txt_i7',
          label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
          value: price,
          maxDigits: 6,
          onInput: amount => {
            price = amount
          },
        }),
      ]),
      contactsCard(),
      card([html`<h2>${Lang_txt[txt.areaInformation]}</h2>`, citySelect()]),
    ],
  }
}

// ---- The kind of ad, and where it is shown ----

const secondHand: AdItemKind = {
  ...commonFields('DERIRIRIVERIV', secondHandAdRequests, 'secondHandConfig'),
  sectionKey: 'hasSecondHand',
  title: () => Lang_txt[txt.buyAndSell],
  picture: 'img/plus/deriririveriv.png',
  publicCard: secondHandCard,
  ownListCard: ownSecondHandCard,
  createForm: createSecondHandForm,
  mainContent: secondHandContent,
  ownPageContent: (ad: OwnAd) => html`${secondHandContent(ad)} ${ownAdDetailsCard(ad)}`,
}

export const advertiserPublication: AdPublication = {
  kind: secondHand,
  place: advertiserPlace('DERIRIRIVERIV', 'HomeAplication_Anonnce_bonne_occasion_p1'),
}

export const professionalPublication: AdPublication = {
  kind: secondHand,
  place: {
    ...professionalPlace,
    homeScreen: 'HomeAplication_p4',
    screenPrefix: 'HomeAplication_p4-DerirIriverivArticle_',
    requiredRight: secondHandRights.enter,
  },
}
