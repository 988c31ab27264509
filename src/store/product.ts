// The page of a product, where the user can also order it.
import { html, nothing } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account'
import { goBack, openScreenThatReturnsHere } from '../core/back'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing, toNumber } from '../core/formats/amounts'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import {
  badge,
  button,
  card,
  emptyState,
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
import { addFavouriteRequest, fetchStoreProductRequest } from '../core/wire/store'
import { cartBadgeText, cartLines } from './cart'
import type { Purchase } from './checkout'
import { inquiryMessage, sendByWhatsApp } from './inquiry'
import { getCancelCheckoutAction, orderFooter } from './orderFooter'
import { productPriceWithDiscount } from './prices'
import { backButtonScreenName, productFromScreenParams, screenParamKinds } from './screenParams'
import { afterTapEffect, storeScreens } from './screens'
import {
  canAccountOrder,
  hasRightToOrder,
  openStoreHome,
  readStoreConfig,
  requireStoreAccess,
  requireStoreToBeOpen,
  sectionTabs,
} from './storeScreen'

const initialProduct = productFromScreenParams()
const { id: productId } = initialProduct

/**
 * The displayed product. Until the store responds, it only has the values from the previous screen. If the response lacks
 * the seller's number, the number from the previous screen is kept.
 */
let product = { ...initialProduct, description: '' }
let morePhotos: string[] = []
let videoId = ''
let isLoaded = false

/**
 * Returns the displayed product with the stored quantity and option. By default, selects a quantity of 1 and the first option.
 * If the stored option no longer exists, the purchase has no option.
 */
const newPurchase = (options: Purchase['options']): Purchase => {
  const { quantity, option: selectedId } = productFromScreenParams()
  return {
    id: product.id,
    net: discountedPrice(product.price, product.discount),
    stock: toNumber(product.stock) || 0,
    options,
    option: selectedId ? options.find(({ id }) => id === selectedId) : options[0],
    quantity: Number(quantity) || 1,
  }
}

let purchase = newPurchase([])

const markAsSoldOut = () => {
  product.stock = '0'
  purchase.stock = 0
}

/**
 * Whether this page was ever loaded for the product. A reload resets `isLoaded`, but a selected option also proves it, because
 * options can only be selected on this page.
 */
const wasPageEverLoaded = (selectedOption: string) => isLoaded || selectedOption !== ''

/** Loads the product's details and options. */
const loadProduct = async (): Promise<void> => {
  const { option } = productFromScreenParams()
  const response = await sendRequest(fetchStoreProductRequest, () => ({ id: productId, option }))
  // Depends on `isLoaded`, so this must come before the next line.
  const wasLoadedBefore = wasPageEverLoaded(option)
  isLoaded = true
  if (!response.product) {
    // The store had the product before, so it has probably stopped selling it.
    if (wasLoadedBefore) markAsSoldOut()
    return
  }
  // Keep the seller's number if the response lacks it.
  const sellerNumber = response.product.whatsapp || product.whatsapp
  product = { ...product, ...response.product, id: productId, option, whatsapp: sellerNumber }
  morePhotos = response.photos
  videoId = response.video
  purchase = newPurchase(response.options)
}

// ---- Favourite ----

const favouriteLabel = { fr: 'Ajouter à vos favoris', ar: 'أضف إلى المفضلة', en: 'Add to your favorites' }

/**
 * The state of the button that adds the product to the favourites. While it is `added`, the page shows a large heart. After the
 * request, the button is always `hidden` in the end: the platform requires this even if the product wasn't added.
 */
let favouriteButtonState: 'ready' | 'sending' | 'added' | 'hidden' = 'ready'

const setFavouriteButtonState = (next: typeof favouriteButtonState) => {
  favouriteButtonState = next
  redrawScreen()
}

/**
 * Moves the focus away from the favourite button, because the cart button is about to take its place. Otherwise, pressing
 * Enter again would open the cart.
 */
const moveFocusAwayFromButton = () => moveFocusTo(document.querySelector('h1') as HTMLElement)

/** Adds the product to the user's favourites. Without a response, `sendRequest` opens another screen. */
const addToFavourites = async (): Promise<void> => {
  moveFocusAwayFromButton()
  setFavouriteButtonState('sending')
  const { outcome } = await sendRequest(addFavouriteRequest, () => ({ id: productId }))
  if (outcome === outcomes.done) {
    // Show a large heart for a second.
    setFavouriteButtonState('added')
    setTimeout(setFavouriteButtonState, 1000, 'hidden')
  } else {
    // The servers haven't added the product. The platform requires that the button disappears without a message.
    setFavouriteButtonState('hidden')
  }
}

/** The name of the icon for a request in progress. This icon has the colour of the surrounding text. */
const spinnerIcon = 'ajax2'

/**
 * Returns the button that adds the product to the favourites, a spinner during the request, and nothing afterwards.
 */
const favouriteButton = () => {
  if (favouriteButtonState === 'ready') {
    const id = 'ListRecherch_caderbtn_Favorite__id'
    return iconButton('heart-plus', localized(favouriteLabel), addToFavourites, { id })
  }
  if (favouriteButtonState === 'sending') {
    return html`<span class="round">${iconForRequestState(spinnerIcon)}</span>`
  }
  return nothing
}

// ---- The page ----

const cartButton = () => {
  const openCart = () => openScreenThatReturnsHere(storeScreens.cart, afterTapEffect)
  return iconButton('cart', Lang_txt[txt.cart], openCart, { id: 'idPanier', count: cartBadgeText(cartLines().length) })
}

/** Returns the product's video, as a slide of the photo gallery. */
const videoSlide = () => {
  const id = encodeURIComponent(videoId)
  return {
    picture: `https://img.youtube.com/vi/${id}/0.jpg`,
    name: product.name,
    content: html`<iframe title=${product.name} loading="lazy" allowfullscreen
      src="https://www.youtube.com/embed/${id}?feature=player_embedded"></iframe>`,
  }
}

/** Displays the product's name, price, reference, brand, stock and description. */
const productFacts = () => {
  const { id, name, brand, stock, description } = product
  return card([
    html`
      <div class="product_title"><h2>${markNumbersAsLtr(name)}</h2> ${productPriceWithDiscount(product)}</div>
      <dl class="product_facts">
        <dt>${Lang_txt[txt.reference]}</dt><dd>${id}</dd>
        ${brand ? html`<dt>${Lang_txt[txt.brand]} :</dt><dd>${brand}</dd>` : nothing}
        <dt>${Lang_txt[txt.stock]} :</dt><dd>${isZeroOrMissing(stock) ? badge(Lang_txt[txt.outOfStock], 'red') : stock}</dd>
      </dl>`,
    description ? html`<h3>${Lang_txt[txt.descriptionHeading]} :</h3><p>${lineBreaksToHtml(description)}</p>` : nothing,
  ])
}

/**
 * Returns the button that sends a question about the product by WhatsApp. Returns nothing for guests, or if neither the seller
 * nor the store can be asked.
 */
const inquiryButton = () => {
  const price = formatPriceOrDash(discountedPrice(product.price, product.discount))
  const message = inquiryMessage({ ...product, price }, readStoreConfig())
  if (!message) return nothing
  const send = () => sendByWhatsApp(message)
  return button(Lang_txt[txt.whatsapp], send, { id: 'whatsappStors', kind: 'secondary', icon: 'whatsapp' })
}

/**
 * Returns the footer where the user orders the product. Guests see an invitation to create an account instead, unless
 * the product is sold out.
 */
const footer = () => {
  if (isGuest()) {
    const isAvailable = isLoaded && purchase.stock > 0
    return isAvailable ? guestFooter() : nothing
  }
  const canOrder = hasRightToOrder() && canAccountOrder()
  if (!canOrder) return nothing
  return orderFooter({ purchase, isProductLoaded: isLoaded, reloadProduct: loadProduct })
}

const largeHeart = () =>
  html`<img id="IDpageFavorite" src="img/webp/Favorite.png" alt=${liveText(Lang_txt[txt.favouritesList])} width="100">`

/** Displays the product's pictures and facts, a button to ask a question about it, and the footer where the user orders it. */
const productPage = () => {
  const { name, photo } = product
  const video = videoId ? [videoSlide()] : []
  return html`
    <div class="product">
      ${photoGallery({ name, pictures: [photo, ...morePhotos], extraSlides: video })} ${productFacts()}
    </div>
    ${inquiryButton()} ${footer()}
    ${favouriteButtonState === 'added' ? largeHeart() : nothing}`
}

const content = () => {
  if (product.name) return productPage()
  return isLoaded ? emptyState(Lang_txt[txt.noProducts]) : loadingMessage()
}

export default defineScreen({
  window: 'framed',
  menu: sectionTabs,
  guards: [
    requireStoreToBeOpen,
    requireScreenParams(Object.values(screenParamKinds), openStoreHome),
    requireStoreAccess,
  ],
  load: loadProduct,
  parentScreen: () => backButtonScreenName(initialProduct.origin),
  getCloseAction: getCancelCheckoutAction,
  view: () => {
    const { name, className } = product
    return html`
      ${pageHeader(name ? labelWithScreenReaderText(className, name) : className, {
        back: goBack,
        actions: [html`${name ? favouriteButton() : nothing}`, html`${hasRightToOrder() ? cartButton() : nothing}`],
      })}
      ${content()}`
  },
})

// Exported under the names that the platform's documentation uses.
export { addToFavourites as function_Favorite, loadProduct as function_AutoLoding }
