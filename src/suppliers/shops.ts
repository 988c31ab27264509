// Suppliers' shops as customers see them: the list of all shops in a city, and the shop that the user opens from it.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack, openParentScreen } from '../core/back'
import { discountedPrice, formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import { session } from '../core/storage/stores'
import {
  avatar,
  button,
  card,
  emptyState,
  iconButton,
  labelWithScreenReaderText,
  loadingMessage,
  pageFooter,
  pageHeader,
  productGrid,
  row,
  segmentedControl,
  starRating,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { separatedFields, text, textOrVide } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { supplierRights } from '../core/wire/rights'
import {
  allSectionsId,
  fetchShopProductRequest,
  listShopProductsRequest,
  listShopsRequest,
  type Product,
  type ProductRow,
  type ShopRow,
  shopUnavailable,
} from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { productCard, productDetails, sectionFilter } from './productViews'

// ---- The list of shops ----

const isAllowed = hasAnyRight(supplierRights.enter)

let shops: ShopRow[] | undefined

const shopPlace = ({ city, district }: ShopRow) => joinNonEmpty(' / ', city, district)

const openShop = (shop: ShopRow): void => {
  const selection = { kind: 'VENDEUR', tab: 'Home', section: allSectionsId }
  openScreen('HomeAplication_p8-fournisseur_Boutique', {
    target: 'content',
    delayMs: 500,
    sessionValues: { currentShop: visitedShopCodec.write({ ...shop, ...selection, place: shopPlace(shop) }) },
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

export const directoryScreen = defineScreen({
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

// ---- The visited shop ----

/** The sections of the shop, or its special offers. */
type ShopTab = 'Home' | 'Offre'

/** What the list of shops passes to the screen of the shop. Without a shop, all fields are ''. */
const visitedShopCodec = separatedFields('<@@>', {
  kind: text,
  id: text,
  name: text,
  /** The city and the district. */
  place: text,
  stars: text,
  icon: textOrVide,
  phone: textOrVide,
  tab: text,
  section: text,
  whatsapp: textOrVide,
})

const visitedShop = visitedShopCodec.read(session.currentShop)
const isOffersTab = visitedShop.tab === 'Offre'
const expectedCodes = [successCode, shopUnavailable]

let shopContent: ResponseOf<typeof listShopProductsRequest> | undefined
/** The details are missing until they are loaded. */
let displayedProduct: { id: string; details?: Product } | undefined

const openDirectory = (delayMs: number) => openScreen('HomeAplication_p8', { target: 'content', delayMs })

const load = async () => {
  // The tab for offers shows the offers of all sections together.
  const section = isOffersTab ? '' : visitedShop.section
  const response = await sendRequest(
    listShopProductsRequest,
    () => ({ shop: visitedShop.id, tab: visitedShop.tab, section }),
    {
      codes: expectedCodes,
    },
  )
  if (response.code === shopUnavailable) openDirectory(200)
  else shopContent = response
}

const reloadWith = (selection: { tab: ShopTab; section?: string }) => {
  session.currentShop = visitedShopCodec.write({ ...visitedShop, ...selection })
  reloadScreen(pressEffectMs)
}

// ---- Opening and closing a product ----

const showProduct = async (id: string): Promise<void> => {
  displayedProduct = { id }
  redrawScreen()
  const { code, product } = await sendRequest(fetchShopProductRequest, () => ({ shop: visitedShop.id, id }), {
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
  setTimeout(() => mainWindow().openWhatsApp(visitedShop.whatsapp, encodeURIComponent(message)), 500)
}

const requestButton = (product: Product) =>
  button(
    `${Lang_txt[txt.sendRequestVia]} ${Lang_txt[txt.whatsapp]}`,
    tapHandlerWithPressEffect(() => askAboutProduct(product)),
    {
      id: 'click_whatsapppro',
      icon: 'whatsapp',
      kind: isGuest() ? 'secondary' : 'primary',
      hidden: !visitedShop.whatsapp,
    },
  )

const productFooter = (product: Product) => {
  // A screen has only one footer. For guests, it contains the sign-up button, so the request button is above it.
  if (isGuest()) return [requestButton(product), guestFooter()]
  return visitedShop.whatsapp ? pageFooter(requestButton(product)) : nothing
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
  pageHeader(visitedShop.name, {
    back: goBack,
    leading: avatar(visitedShop.icon),
    subtitle: html`${visitedShop.place}<br>${starRating(visitedShop.stars)}`,
    actions: [
      iconButton('phone', Lang_txt[txt.shopPhone], () => mainWindow().dialNumber(visitedShop.phone), {
        hidden: !visitedShop.phone || isGuest(),
      }),
      iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], () => mainWindow().openWhatsApp(visitedShop.whatsapp, ''), {
        hidden: !visitedShop.whatsapp,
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
    ${isOffersTab ? offersHeading() : sectionFilter(sections, visitedShop.section, selectSection)}
    ${productGrid(content, { id: 'VENDEUR_list_div' })}`
}

export const shopScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  guards: [
    () => {
      if (visitedShop.id) return true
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
  openShop as function_gotoboutique,
  showProduct as fonction_gotoProduits,
}
