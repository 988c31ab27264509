// Second-hand ads: something for sale, with a price.
import { html } from 'lit-html'
import { currency } from '../core/account'
import { inCurrency, isZero } from '../core/amounts'
import { ask } from '../core/ask'
import { digitsOf } from '../core/filters'
import { Lang_txt } from '../core/langjs'
import { draw } from '../core/screen'
import { card, field, photos } from '../core/ui'
import { type AdRow, type OwnAd, type OwnAdRow, secondHandVerbs } from '../core/wire/ads'
import type { ItemForm, Publication } from '../items/publication'
import { adKind, autoTimeDell, description, place } from './ad'
import { cityField, contactFields, typed } from './fields'
import { forAdvertisers, forProfessionals, withRight } from './places'

const price = (amount: string) => html`<strong class="ad_price">${!isZero(amount) ? inCurrency(amount) : '-'}</strong>`

const photo = (address: string) => html`<img src=${address || 'img/webp/nofoto.webp'} alt="" loading="lazy">`

const adCard = (ad: AdRow) => html`
  <span class="ad_card sale">
    ${photo(ad.photo)}
    <span class="ad_words">
      <span class="ad_title">${ad.title}</span> ${price(ad.figure)} ${place(ad.city)}
      <span class="ad_date">${ad.date}</span>
    </span>
  </span>`

const ownCard = (ad: OwnAdRow) => html`
  <span class="ad_card own">
    ${photo(ad.photo)}
    <span class="ad_words"><span class="ad_title">${ad.title}</span> ${price(ad.figure)} ${place(ad.city)}</span>
  </span>`

const form = (): ItemForm<OwnAd> => {
  let title = ''
  let text = ''
  let figure = ''
  /** The title looked long enough, and wasn't. */
  let refused = false
  const contact = contactFields()
  const city = cityField()

  const ad = () => ({
    title,
    description: text,
    figure: Number(figure) ? figure : '0',
    city: city.value(),
    ...contact.values(),
  })
  const accepted = () => {
    refused = title.length <= 3
    if (refused) draw()
    return !refused
  }

  return {
    fill: own => {
      title = own.title
      text = own.description
      figure = Number(own.figure) ? own.figure : ''
      contact.fill(own)
      city.fill(own)
    },
    ready: () => title.length >= 3 && !refused,
    add: async () =>
      accepted()
        ? ask(secondHandVerbs.Article_add, () => ({ ad: ad(), autoTimeDell: autoTimeDell('DERIRIRIVERIV') }))
        : undefined,
    edit: async id => (accepted() ? ask(secondHandVerbs.myarticle_EditTxt, () => ({ id, ad: ad() })) : undefined),
    view: () => [
      card([
        html`<h2>${Lang_txt[81]}</h2>`,
        field({
          id: 'txt_i3',
          label: Lang_txt[82],
          value: title,
          onInput: () => {
            title = typed('txt_i3', 65)
            refused = false
          },
        }),
        field({
          id: 'txt_i8',
          label: Lang_txt[83],
          value: text,
          multiline: true,
          onInput: () => {
            text = typed('txt_i8', 600)
          },
        }),
        field({
          id: 'txt_i7',
          label: html`${Lang_txt[37]} (${currency()})`,
          value: figure,
          placeholder: '0',
          inputmode: 'numeric',
          onInput: value => {
            figure = digitsOf(value).slice(0, 6)
          },
        }),
      ]),
      contact.view(),
      card([html`<h2>${Lang_txt[136]}</h2>`, city.view()]),
    ],
  }
}

const secondHand = adKind('DERIRIRIVERIV', {
  verbs: secondHandVerbs,
  title: 69,
  picture: 'img/plus/deririveriv.png',
  card: adCard,
  ownCard,
  form,
  body: ad => html`
    ${photos({ name: ad.title, pictures: [ad.photo, ...ad.photos] })}
    <h2 id="txt_name" class="ad_name">${ad.title}</h2>
    ${price(ad.figure)} ${description(ad.description)}`,
})

export const advertised: Publication = {
  kind: secondHand,
  place: forAdvertisers('HomeAplication_Anonnce_bonne_occasion_p1'),
  heading: 92,
}

export const inSections: Publication = {
  kind: secondHand,
  place: forProfessionals('HomeAplication_p4', '-DerirIriverivArticle_'),
  admits: withRight('spopoffersoccasions_ny'),
  notified: false,
}
