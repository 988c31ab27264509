// A supplier's shop as customers see it: its products, which open on the same screen, and its offers.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { pressEffectMs, redirectDelayMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import {
  avatar,
  emptyState,
  iconButton,
  loadingMessage,
  pageHeader,
  productGrid,
  segmentedControl,
  starRating,
} from '../core/ui'
import { listShopProductsRequest, type ProductRow, type ShopTab, shopUnavailable } from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import {
  currentShop,
  leaveClosedShop,
  openDirectory,
  placeLabel,
  setCurrentShop,
  shopResponseCodes,
} from './currentShop'
import { productCard } from './productCard'
import { getCloseProductAction, isAvailable, openProduct, productPage } from './shopProduct'
import { sectionFilter } from './shopSections'

const shop = currentShop()
const isOffersTab = shop.tab === 'Offre'

type ShopContent = ResponseOf<typeof listShopProductsRequest>
let shopContent: ShopContent | undefined

const load = async () => {
  // The tab for offers shows the offers of all sections together.
  const section = isOffersTab ? '' : shop.section
  shopContent = await sendRequest(listShopProductsRequest, () => ({ shop: shop.id, tab: shop.tab, section }), {
    codes: shopResponseCodes,
  })
  if (shopContent.code === shopUnavailable) {
    leaveClosedShop()
    // If this screen finished loading, it would show the message that is meant for the list of shops.
    await waitUntilScreenCloses()
  }
}

const reloadWith = (selection: { tab: ShopTab; section?: string }) => {
  setCurrentShop({ ...shop, ...selection })
  reloadScreen(pressEffectMs)
}

const shopHeader = () =>
  pageHeader(shop.name, {
    back: goBack,
    leading: avatar(shop.name, shop.icon),
    subtitle: html`${placeLabel(shop.place)}<br>${starRating(shop.stars)}`,
    actions: [
      iconButton('phone', Lang_txt[txt.shopPhone], () => mainWindow().phonecall_globalfonction(shop.phone), {
        hidden: !shop.phone || isGuest(),
      }),
      iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], () => mainWindow().whatsapp_globalfonction(shop.whatsapp, ''), {
        hidden: !shop.whatsapp,
      }),
    ],
  })

const tabs = () =>
  segmentedControl<ShopTab>({
    id: 'menu_boutiquee',
    options: [
      { value: 'Home', label: Lang_txt[txt.viewBySection], id: 'idgoto_byclass' },
      { value: 'Offre', label: Lang_txt[txt.offers], id: 'idgoto_offre' },
    ],
    value: isOffersTab ? 'Offre' : 'Home',
    onChange: tab => reloadWith({ tab }),
  })

const productButton = (product: ProductRow) => html`
  <button type="button" id="afiche_${product.id}" @click=${() => openProduct(product.id)}>
    ${productCard(product, { showsOldPrice: isOffersTab })}
  </button>`

const productList = ({ products, sections }: ShopContent) => {
  const selectSection = (section: string) => reloadWith({ tab: 'Home', section })
  const offersHeading = html`<h2 id="div_afiche_titel_XX" class="shelf_title">${Lang_txt[txt.offersAndDiscounts]}</h2>`
  const availableProducts = products.filter(isAvailable)
  const content = availableProducts.length
    ? lazyCardList(availableProducts, productButton, { withoutWrappers: true })
    : emptyState(Lang_txt[txt.shopHasNoProducts])
  return html`
    ${isOffersTab ? offersHeading : sectionFilter(sections, shop.section, selectSection)}
    ${productGrid(content, { id: 'VENDEUR_list_div' })}`
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  guards: [
    () => {
      if (shop.id) return true
      openDirectory(redirectDelayMs)
      return false
    },
  ],
  load,
  // If a product is open, going back closes it instead of leaving the shop.
  getCloseAction: getCloseProductAction,
  view: () => {
    const openedPage = productPage()
    return html`
      <div id="AfichePage_Produits">${openedPage ?? nothing}</div>
      <div id="AfichePage_List" ?hidden=${openedPage !== undefined}>
        ${shopHeader()}
        ${tabs()}
        ${shopContent ? productList(shopContent) : loadingMessage()}
      </div>`
  },
  onFirstRender: enablePullToRefresh,
})
