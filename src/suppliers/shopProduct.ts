// The page of a product. It replaces the list on the shop's screen, so that the list keeps its scroll position.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { discountedPrice, formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { guestFooter } from '../core/guest'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import {
  button,
  labelWithScreenReaderText,
  loadingMessage,
  pageFooter,
  pageHeader,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { fetchShopProductRequest, type Product, shopUnavailable } from '../core/wire/suppliers'
import { currentShop, leaveClosedShop, shopResponseCodes } from './currentShop'
import { productDetails } from './productDetails'

const shop = currentShop()

/** The details are missing until they are loaded. */
let openedProduct: { id: string; details?: Product } | undefined
let listScrollY = 0

/** The ids of products that the shop no longer had when the user opened them. */
const unavailableIds = new Set<string>()

export const isAvailable = ({ id }: { id: string }): boolean => !unavailableIds.has(id)

const closeProduct = () => {
  openedProduct = undefined
  redrawScreen()
  window.scrollTo(0, listScrollY)
}

export const getCloseProductAction = () => (openedProduct ? closeProduct : undefined)

const closeUnavailableProduct = async (id: string) => {
  unavailableIds.add(id)
  closeProduct()
  // This is rare, so the code for messages is only loaded now.
  const { showFlashMessage } = await import('../core/flashMessages')
  showFlashMessage('gone')
}

/** False if the user has closed the product, or if an earlier request has already loaded its details. */
const needsDetails = (id: string) => openedProduct?.id === id && openedProduct.details === undefined

const loadDetails = async (id: string) => {
  const { code, product } = await sendRequest(fetchShopProductRequest, () => ({ shop: shop.id, id }), {
    codes: shopResponseCodes,
    isStillWanted: () => needsDetails(id),
  })
  if (!needsDetails(id)) return
  if (code === shopUnavailable) return leaveClosedShop()
  if (!product) return closeUnavailableProduct(id)
  openedProduct = { id, details: product }
  redrawScreen()
}

export const openProduct = async (id: string): Promise<void> => {
  const isSecondTap = openedProduct !== undefined
  if (isSecondTap) return
  listScrollY = window.scrollY
  openedProduct = { id }
  redrawScreen()
  window.scrollTo(0, 0)
  await loadDetails(id)
}

const askAboutProduct = ({ title, price, discount }: Product) => {
  const visiblePrice = isGuest() ? formatPrice('**') : formatPriceOrDash(discountedPrice(price, discount))
  // WhatsApp displays text between asterisks in bold.
  const message = `${Lang_txt[txt.productRequest]} : \n\n *${title} - ${visiblePrice}*`
  // Give the user time to see that the button is pressed.
  setTimeout(() => mainWindow().whatsapp_globalfonction(shop.whatsapp, encodeURIComponent(message)), 500)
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

/** Returns undefined if no product is open. */
export const productPage = (): TemplateResult | undefined => {
  if (!openedProduct) return undefined
  const { id, details } = openedProduct
  const number = `N° : ${id}`
  const title = details ? labelWithScreenReaderText(number, details.title) : number
  return html`
    ${pageHeader(title, { id: 'txt_v_tid', back: goBack })}
    ${details ? [productDetails(details), productFooter(details)] : loadingMessage()}`
}

// Exported under the names that the platform's documentation uses.
export {
  askAboutProduct as fonction_whatsapp_pro,
  closeProduct as fonction_CloseProduits,
  openProduct as fonction_gotoProduits,
}
