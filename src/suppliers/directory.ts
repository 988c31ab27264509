// The list of suppliers' shops in a city, for laboratories and practices.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import {
  avatar,
  card,
  emptyState,
  loadingMessage,
  pageHeader,
  row,
  starRating,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { supplierRights } from '../core/wire/rights'
import { allSectionsId, listShopsRequest, type ShopRow, visitedShopCodec } from '../core/wire/suppliers'

const isAllowed = hasAnyRight(supplierRights.enter)

let shops: ShopRow[] | undefined

const shopPlace = ({ city, district }: ShopRow) => joinNonEmpty(' / ', city, district)

const openShop = (shop: ShopRow): void => {
  const visitedShop = { ...shop, kind: 'VENDEUR', place: shopPlace(shop), tab: 'Home', section: allSectionsId }
  openScreen('HomeAplication_p8-fournisseur_Boutique', {
    target: 'content',
    delayMs: 500,
    sessionValues: { currentShop: visitedShopCodec.write(visitedShop) },
  })
}

const shopCard = (shop: ShopRow) =>
  card(
    row({
      id: `boutique_${shop.id}`,
      leading: avatar(shop.icon),
      title: shop.name,
      text: html`${shopPlace(shop)}<br>${starRating(shop.stars)}`,
      onTap: tapHandlerWithPressEffect(() => openShop(shop)),
    }),
  )

const shopList = () => {
  if (!isAllowed) return nothing
  if (!shops) return loadingMessage()
  return shops.length ? cardList(shops, shopCard) : emptyState(Lang_txt[txt.noShops], 'img/plus/vendeur.png')
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.more),
  load: async () => {
    if (!isAllowed) return
    const response = await sendRequest(listShopsRequest, () => ({ city: selectedCity() }))
    shops = response.shops
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.suppliers], { back: goBack })} ${citySelect()}
    <div id="dvilist_boutique">${shopList()}</div>`,
})

// Exported under the name that the platform's documentation uses.
export { openShop as function_gotoboutique }
