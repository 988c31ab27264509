// A supplier's home screen. It shows the shop's public details, and how often the shop and its products were viewed.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { avatar, card, icon, loadingMessage, pageHeader, row, starRating } from '../core/ui'
import { everywhere } from '../core/wire/ads'
import { type Shop, supplierProductRequests, type Visits } from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { restrictScreenToSuppliers } from './products'

let response: ResponseOf<typeof supplierProductRequests.fetchShop> | undefined

const openShopForm = (part: 'info' | 'localisation'): void => {
  // Make the form begin with its map.
  const sessionValues = { opensMap: part === 'localisation' ? part : '' }
  openScreen('Gistion_page_G2_Info', { target: 'content', delayMs: pressEffectMs, sessionValues })
}

const cityText = ({ city, district }: Shop) =>
  city === everywhere ? Lang_txt[txt.shopInAllCities] : joinNonEmpty(' - ', city, district)

const positionLabel = { fr: 'Position sur la carte', ar: 'الموقع على الخريطة', en: 'Position on the map' }

const editableValue = (value: string, part: 'info' | 'localisation' = 'info') => ({
  // Phone numbers and coordinates are written from left to right, even in Arabic.
  text: html`<span dir="ltr">${value || Lang_txt[txt.notSpecified]}</span>`,
  trailing: icon('pencil', 20),
  onTap: () => openShopForm(part),
})

const shopDetails = (shop: Shop) => html`
  <div id="div_afiche_logoinfo">
    ${pageHeader(shop.name, {
      leading: avatar(shop.icon),
      subtitle: html`${starRating(shop.stars)} ${shop.likes || 0} ${Lang_txt[txt.shopLikes]}`,
    })}
  </div>
  ${card(
    [
      row({ leading: 'phone', title: Lang_txt[txt.shopPhone], ...editableValue(shop.phone) }),
      row({ leading: 'whatsapp', tone: 'green', title: Lang_txt[txt.shopWhatsapp], ...editableValue(shop.whatsapp) }),
      row({ leading: 'building', tone: 'violet', title: Lang_txt[txt.shopCity], text: cityText(shop) }),
      row({
        leading: 'pin',
        tone: 'orange',
        title: localized(positionLabel),
        ...editableValue(shop.place, 'localisation'),
      }),
    ],
    { id: 'div_afiche_info1' },
  )}`

const figure = (count: string, caption: string) => html`
  <div><strong>${count || 0}</strong><span>${caption}</span></div>`

const figuresCard = (id: string, heading: string, figures: unknown[]) =>
  card(html`<h2>${heading}</h2><div class="figures">${figures}</div>`, { id })

const visitCards = (visits: Visits) => [
  figuresCard('div_afiche_info2', Lang_txt[txt.shopVisits], [
    figure(visits.shopDay, Lang_txt[txt.today]),
    figure(visits.shopAll, Lang_txt[txt.allTime]),
  ]),
  figuresCard('div_afiche_info3', Lang_txt[txt.productViews], [
    figure(visits.productsDay, Lang_txt[txt.today]),
    figure(visits.productsAll, Lang_txt[txt.allTime]),
    figure(visits.published, Lang_txt[txt.activeProducts]),
  ]),
]

export default restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.shop),
    load: async () => {
      response = await sendRequest(supplierProductRequests.fetchShop, () => ({}))
    },
    view: () => {
      if (!response) return loadingMessage()
      const { shop, visits } = response
      return [shop ? shopDetails(shop) : nothing, visits ? visitCards(visits) : nothing]
    },
  }),
)

// Exported under the name that the platform's documentation uses.
export { openShopForm as fonction_gotoedit }
