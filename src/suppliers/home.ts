// A supplier's home: the shop's public details, and how many visitors it has.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { openWithReturn } from '../core/back'
import { formatCount } from '../core/formats/counts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU2, publisherTab } from '../core/menus'
import { ask } from '../core/request/ask'
import { refreshOnResume } from '../core/request/refresh'
import { defineScreen, draw } from '../core/screen'
import { session } from '../core/storage/stores'
import { avatar, card, icon, loadingState, pageHeader, row, starRating } from '../core/ui'
import { everywhere } from '../core/wire/ads'
import { textOrVide } from '../core/wire/codec'
import { productVerbs, type Shop, type Visits } from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { withSectionGuard } from './withSectionGuard'

let reply: ResponseOf<typeof productVerbs.infoBoutique> | undefined

const fetchShop = async (fallback?: () => void) => {
  reply = await ask(productVerbs.infoBoutique, () => ({}), { fallback })
  draw()
}

const fonction_gotoedit = (page: 'info' | 'localisation') => () => {
  if (page === 'localisation') session.opensMap = page
  openWithReturn('Gistion_page_G2_Info', { target: 'content', delayMs: 400 })
}

const cityText = ({ city, district }: Shop) =>
  city === everywhere ? Lang_txt[txt.shopInAllCities] : joinNonEmpty(' - ', city, district)

const position = { fr: 'Position sur la carte', ar: 'الموقع على الخريطة', en: 'Position on the map' }

const shopCard = (shop: Shop) => {
  const edit = (page: 'info' | 'localisation') => ({ trailing: icon('pencil', 20), onTap: fonction_gotoedit(page) })
  const value = (text: string) => html`<span dir="ltr">${text || Lang_txt[txt.notSpecified]}</span>`
  return html`
    <div id="div_afiche_logoinfo">
      ${pageHeader(shop.name, {
        leading: avatar(shop.name, shop.icon),
        subtitle: html`${starRating(shop.stars)} ${formatCount(shop.likes, Lang_txt[txt.shopLikes])}`,
      })}
    </div>
    ${card(
      [
        row({ leading: 'phone', title: Lang_txt[txt.shopPhone], text: value(shop.phone), ...edit('info') }),
        row({
          leading: 'whatsapp',
          tone: 'green',
          title: Lang_txt[txt.shopWhatsapp],
          text: value(shop.whatsapp),
          ...edit('info'),
        }),
        row({ leading: 'building', tone: 'violet', title: Lang_txt[txt.shopCity], text: cityText(shop) }),
        row({
          leading: 'pin',
          tone: 'orange',
          title: localized(position),
          text: value(shop.place),
          ...edit('localisation'),
        }),
      ],
      { id: 'div_afiche_info1' },
    )}`
}

const figure = (count: string, caption: string) => html`
  <div><strong>${textOrVide.read(count) || 0}</strong><span>${caption}</span></div>`

const visits = (of: Visits) => [
  card(
    html`
      <h2>${Lang_txt[txt.shopVisits]}</h2>
      <div class="figures">${figure(of.shopDay, Lang_txt[txt.today])} ${figure(of.shopAll, Lang_txt[txt.allTime])}</div>`,
    { id: 'div_afiche_info2' },
  ),
  card(
    html`
      <h2>${Lang_txt[txt.productViews]}</h2>
      <div class="figures">
        ${figure(of.productsDay, Lang_txt[txt.today])} ${figure(of.productsAll, Lang_txt[txt.allTime])}
        ${figure(of.published, Lang_txt[txt.activeProducts])}
      </div>`,
    { id: 'div_afiche_info3' },
  ),
]

export default withSectionGuard(() =>
  defineScreen({
    window: 'framed',
    menu: () => function_MENU2(publisherTab.shop),
    load: async () => {
      await fetchShop()
      // Yesterday's visitors aren't today's.
      refreshOnResume(fetchShop)
    },
    view: () =>
      reply
        ? [reply.shop ? shopCard(reply.shop) : nothing, reply.visits ? visits(reply.visits) : nothing]
        : loadingState(),
  }),
)
