// A supplier's shop as customers see it. Products open on the same screen.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { goBack, openParentScreen } from '../core/back'
import { discountedPrice, formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import { session } from '../core/storage/stores'
import {
  avatar,
  button,
  emptyState,
  iconButton,
  labelWithScreenReaderText,
  loadingMessage,
  pageFooter,
  pageHeader,
  productGrid,
  segmentedControl,
  starRating,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { successCode } from '../core/wire/responseCodes'
import {
  fetchShopProductRequest,
  listShopProductsRequest,
  type Product,
  type ProductRow,
  type ShopTab,
  shopUnavailable,
  visitedShopCodec,
} from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { productCard, productDetails, sectionFilter } from './productViews'

const shop = visitedShopCodec.read(session.currentShop)
const isOffersTab = shop.tab === 'Offre'
const expectedCodes = [successCode, shopUnavailable]

let shopContent: ResponseOf<typeof listShopProductsRequest> | undefined
/** The details are missing until they are loaded. */
let displayedProduct: { id: string; details?: Product } | undefined

const openDirectory = (delayMs: number) => openScreen('HomeAplication_p8', { target: 'content', delayMs })

const load = async () => {
  // The tab for offers shows the offers of all sections together.
  const section = isOffersTab ? '' : shop.section
  const response = await sendRequest(listShopProductsRequest, () => ({ shop: shop.id, tab: shop.tab, section }), {
    codes: expectedCodes,
  })
  if (response.code === shopUnavailable) openDirectory(200)
  else shopContent = response
}

const reloadWith = (selection: { tab: ShopTab; section?: string }) => {
  session.currentShop = visitedShopCodec.write({ ...shop, ...selection })
  reloadScreen(pressEffectMs)
}

// ---- Opening and closing a product ----

const showProduct = async (id: string): Promise<void> => {
  displayedProduct = { id }
  redrawScreen()
  const { code, product } = await sendRequest(fetchShopProductRequest, () => ({ shop: shop.id, id }), {
    codes: expectedCodes,
  })
  if (code === shopUnavailable) return openDirectory(200)
  // The user may have gone back in the meantime.
  if (displayedProduct?.id !== id) return
  displayedProduct = product && { id, details: product }
  redrawScreen()
}

const closeProduct = (): void => {
  displayedProduct = undefined
  redrawScreen()
}

// ---- The page of a product ----

const askAboutProduct = ({ title, price, discount }: Product): void => {
  const visiblePrice = isGuest() ? formatPrice('**') : formatPriceOrDash(discountedPrice(price, discount))
  // WhatsApp displays text between asterisks in bold.
  const message = `${Lang_txt[txt.productRequest]} : \n\n *${title} - ${visiblePrice}*`
  // Give the user time to see that the button is pressed.
  setTimeout(() => mainWindow().openWhatsApp(shop.whatsapp, encodeURIComponent(message)), 500)
}

const requestButton = (product: Product) =>
  button(
    `${Lang_txt[txt.sendRequestVia]} ${Lang_txt[txt.whatsapp]}`,
    tapHandlerWithPressEffect(() => askAboutProduct(product)),
    { id: 'click_whatsapppro', icon: 'whatsapp', kind: isGuest() ? 'secondary' : 'primary', hidden: !shop.whatsapp },
  )

const productFooter = (product: Product) => {
  // A screen has only one footer. For guests, it contains the sign-up button, so the request button is above it.
  if (isGuest()) return [requestButton(product), guestFooter()]
  return shop.whatsapp ? pageFooter(requestButton(product)) : nothing
}

const productPage = ({ id, details }: NonNullable<typeof displayedProduct>) => {
  const number = `N° : ${id}`
  const title = details ? labelWithScreenReaderText(number, details.title) : number
  return html`
    ${pageHeader(title, { id: 'txt_v_tid', back: goBack })}
    ${details ? [productDetails(details), productFooter(details)] : loadingMessage()}`
}

// ---- The list of products ----

const shopHeader = () =>
  pageHeader(shop.name, {
    back: goBack,
    leading: avatar(shop.icon),
    subtitle: html`${shop.place}<br>${starRating(shop.stars)}`,
    actions: [
      iconButton('phone', Lang_txt[txt.shopPhone], () => mainWindow().dialNumber(shop.phone), {
        hidden: !shop.phone || isGuest(),
      }),
      iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], () => mainWindow().openWhatsApp(shop.whatsapp, ''), {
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

const offersHeading = () =>
  html`<h2 id="div_afiche_titel_XX" class="shelf_title">${Lang_txt[txt.offersAndDiscounts]}</h2>`

const productButton = (product: ProductRow) => html`
  <button type="button" id="afiche_${product.id}" @click=${() => showProduct(product.id)}>
    ${productCard(product, { showsOldPrice: isOffersTab })}
  </button>`

const productList = ({ products, sections }: NonNullable<typeof shopContent>) => {
  const selectSection = (section: string) => reloadWith({ tab: 'Home', section })
  const content = products.length ? cardList(products, productButton) : emptyState(Lang_txt[txt.shopHasNoProducts])
  return html`
    ${isOffersTab ? offersHeading() : sectionFilter(sections, shop.section, selectSection)}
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
  onBackKey: () => (displayedProduct ? closeProduct() : openParentScreen()),
  view: () => html`
    <div id="AfichePage_Produits">${displayedProduct ? productPage(displayedProduct) : nothing}</div>
    <div id="AfichePage_List" ?hidden=${Boolean(displayedProduct)}>
      ${shopHeader()}
      ${tabs()}
      ${shopContent ? productList(shopContent) : loadingMessage()}
    </div>`,
  onFirstRender: enablePullToRefresh,
})

// Exported under the names that the platform's documentation uses.
export {
  askAboutProduct as fonction_whatsapp_pro,
  closeProduct as fonction_CloseProduits,
  showProduct as fonction_gotoProduits,
}
