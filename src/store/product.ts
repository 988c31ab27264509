// The page of a product. In its footer (`orderFooter`), the user can add the product to the cart or order it.
import { html, nothing } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { discountedPrice, formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import {
  button,
  card,
  iconButton,
  iconForRequestState,
  labelWithScreenReaderText,
  lineBreaksToHtml,
  liveText,
  loadingMessage,
  markNumbersAsLtr,
  pageHeader,
} from '../core/ui'
import { moveFocusTo } from '../core/ui/focus'
import { photoGallery } from '../core/ui/photoGallery'
import { outcomes } from '../core/wire/codec'
import { storeRights } from '../core/wire/rights'
import {
  addFavouriteRequest,
  fetchStoreProductRequest,
  type ProductOption,
  type ProductSummary,
} from '../core/wire/store'
import { cartBadgeText } from './cart'
import { orderFooter } from './checkout'
import {
  backButtonScreenName,
  productFromScreenParams,
  productPriceWithDiscount,
  screenParamKinds,
} from './openProduct'
import { openStoreHome, readStoreConfig, requireStoreToBeOpen, storeGuards, storeScreens } from './storeScreen'

const params = productFromScreenParams()

/** Until the store responds, this is what the previous screen knows about the product. */
let product = {
  ...params,
  description: '',
  morePhotos: [] as string[],
  videoId: '',
  options: [] as ProductOption[],
}
let isLoading = true

const loadProduct = async (): Promise<void> => {
  const { id, option } = params
  const response = await sendRequest(fetchStoreProductRequest, () => ({ id, option }))
  isLoading = false
  // If the store no longer has the product, the page keeps the values from the previous screen.
  if (!response.product) return
  const { morePhotos, videoId, options } = response
  const whatsapp = response.product.whatsapp || params.whatsapp
  product = { ...product, ...response.product, id, whatsapp, morePhotos, videoId, options }
}

// ---- The button that adds the product to the favourites, and disappears once it has been used ----

const favouriteLabel = { fr: 'Ajouter à vos favoris', ar: 'أضف إلى المفضلة', en: 'Add to your favorites' }

let favouriteState: 'ready' | 'sending' | 'added' | 'hidden' = 'ready'

const setFavouriteState = (next: typeof favouriteState) => {
  favouriteState = next
  redrawScreen()
}

const addToFavourites = async () => {
  // The cart button is about to take the place of this button, so pressing Enter again would open the cart.
  moveFocusTo(document.querySelector('h1') as HTMLElement)
  setFavouriteState('sending')
  const { outcome } = await sendRequest(addFavouriteRequest, () => ({ id: product.id }))
  // The platform requires that the button disappears without a message, even though the product wasn't added.
  if (outcome !== outcomes.done) return setFavouriteState('hidden')
  setFavouriteState('added')
  setTimeout(() => setFavouriteState('hidden'), 1000)
}

const favouriteButton = () => {
  if (favouriteState === 'ready') {
    const id = 'ListRecherch_caderbtn_Favorite__id'
    return iconButton('heart-plus', localized(favouriteLabel), addToFavourites, { id })
  }
  return favouriteState === 'sending' ? html`<span class="round">${iconForRequestState('busy')}</span>` : nothing
}

/** Appears in the middle of the page for a moment when the product has been added. */
const largeHeart = () => {
  if (favouriteState !== 'added') return nothing
  return html`<img id="IDpageFavorite" src="img/webp/Favorite.png" alt=${liveText(Lang_txt[txt.favouritesList])} width="100">`
}

// ---- The page ----

const cartButton = () => {
  const openCart = () => openScreen(storeScreens.cart, { delayMs: pressEffectMs })
  return iconButton('cart', Lang_txt[txt.cart], openCart, { id: 'idPanier', count: cartBadgeText() })
}

const productVideo = () => {
  const id = encodeURIComponent(product.videoId)
  return {
    thumbnail: `https://img.youtube.com/vi/${id}/0.jpg`,
    player: html`<iframe title=${product.name} allowfullscreen
      src="https://www.youtube.com/embed/${id}?feature=player_embedded"></iframe>`,
  }
}

const productFacts = () => {
  const { id, name, brand, stock, description } = product
  return card([
    html`
      <div class="product_title"><h2>${markNumbersAsLtr(name)}</h2> ${productPriceWithDiscount(product)}</div>
      <dl class="product_facts">
        <dt>${Lang_txt[txt.reference]}</dt><dd>${id}</dd>
        ${brand ? html`<dt>${Lang_txt[txt.brand]} :</dt><dd>${brand}</dd>` : nothing}
        <dt>${Lang_txt[txt.stock]} :</dt><dd>${stock}</dd>
      </dl>`,
    description ? html`<h3>${Lang_txt[txt.descriptionHeading]} :</h3><p>${lineBreaksToHtml(description)}</p>` : nothing,
  ])
}

/** The question goes to the seller, or to the store if the seller has no number. Returns undefined if nobody can be asked. */
export const inquiryMessage = (
  { id, name, price, discount, whatsapp }: ProductSummary,
  { whatsappEnabled, whatsappNumber, whatsappGreeting, whatsappReference }: ReturnType<typeof readStoreConfig>,
) => {
  const nameAndPrice = `NAME : \n${name}\n PRIX : \n${formatPriceOrDash(discountedPrice(price, discount))}`
  if (isGuest()) return undefined
  if (whatsapp) return { phoneNumber: whatsapp, text: `${nameAndPrice} \n\n MirVale://ref=${id}` }
  if (!whatsappEnabled || !whatsappNumber) return undefined
  return { phoneNumber: whatsappNumber, text: `${whatsappGreeting}\n\n ${nameAndPrice}\n\n${whatsappReference}${id}` }
}

const inquiryButton = () => {
  const message = inquiryMessage(product, readStoreConfig())
  if (!message) return nothing
  const send = () => mainWindow().openWhatsApp(message.phoneNumber, encodeURIComponent(message.text))
  return button(Lang_txt[txt.whatsapp], send, { id: 'whatsappStors', kind: 'secondary', icon: 'whatsapp' })
}

const productPage = () => {
  const { name, photo, morePhotos, videoId } = product
  const video = videoId ? productVideo() : undefined
  return html`
    <div class="product">
      ${photoGallery({ name, pictures: [photo, ...morePhotos], video })} ${productFacts()}
    </div>
    ${inquiryButton()}
    ${isLoading ? loadingMessage() : orderFooter(product)}
    ${largeHeart()}`
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.store),
  guards: [requireStoreToBeOpen, requireScreenParams(Object.values(screenParamKinds), openStoreHome), ...storeGuards],
  load: loadProduct,
  parentScreen: () => backButtonScreenName(product.originCode),
  view: () => {
    const { name, className } = product
    return html`
      ${pageHeader(name ? labelWithScreenReaderText(className, name) : className, {
        back: goBack,
        actions: html`${favouriteButton()}${hasAnyRight(storeRights.buy) ? cartButton() : nothing}`,
      })}
      ${productPage()}`
  },
})

// Exported under the names that the platform's documentation uses.
export { addToFavourites as function_Favorite, loadProduct as function_AutoLoding }
