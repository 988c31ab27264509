// How the store's screens open the page of a product, and what they pass to it.
import { html, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { openScreen, pressEffectMs } from '../core/navigation'
import { session } from '../core/storage/stores'
import { priceWithDiscount } from '../core/ui'
import { hiddenPrice } from '../core/ui/texts/hiddenValue'
import { separatedFields, separatedTexts, text, textOrVide } from '../core/wire/codec'
import { type ProductSummary, productFields } from '../core/wire/store'
import { storeScreens } from './storeScreen'

// ---- Opening the page ----

/** What has opened the product. For `store`, `originCode` says which screen. */
export const screenParamKinds = { store: 'STORS', notification: 'NOTIFICATION', advertisement: 'ADS' }

const selectedProductCodec = separatedFields('<@@>', {
  kind: text,
  ...productFields,
  originCode: text,
  whatsapp: text,
  quantity: text,
  /** The id of the selected option. */
  option: textOrVide,
})

/** A code for each screen from which the user can open a product. The product's back button returns to that screen. */
const originCodes = {
  [storeScreens.home]: 'H',
  [storeScreens.class]: 'C',
  [storeScreens.favourites]: 'F',
  [storeScreens.cart]: 'P',
}
export type OriginScreen = keyof typeof originCodes

export const selectedClassCodec = separatedTexts('<@>', 'name', 'id')

/** Passes on all that the list knows about the product, so that its page can show it before the servers respond. */
export const openProduct = (product: ProductSummary, origin: OriginScreen, { quantity = '1', option = '' } = {}) => {
  const params = selectedProductCodec.write({
    ...product,
    kind: screenParamKinds.store,
    // Guests may not see prices. "0" stands for no price.
    price: isGuest() ? '0' : product.price,
    originCode: originCodes[origin],
    quantity,
    option,
  })
  // The store's first screen has offers from all classes. Select the class of this offer, so that the list of a class
  // doesn't show the one that the user opened last.
  const storeClass = selectedClassCodec.write({ name: product.className, id: product.class })
  const sessionValues = origin === storeScreens.home ? { storeClass } : {}
  openScreen(storeScreens.product, { delayMs: pressEffectMs, params, sessionValues })
}

export const productFromScreenParams = () => selectedProductCodec.read(session.screenParams)

/** For reloading the product's page. */
export const saveQuantityAndOption = (quantity: string, option: string): void => {
  const kind = screenParamKinds.store
  session.screenParams = selectedProductCodec.write({ ...productFromScreenParams(), kind, quantity, option })
}

export const backButtonScreenName = (originCode: string): OriginScreen => {
  const screens = Object.keys(originCodes) as OriginScreen[]
  return screens.find(screen => originCodes[screen] === originCode) ?? storeScreens.home
}

// ---- What lists and the page show of a product ----

export const productThumbnail = (photo: string): TemplateResult =>
  html`<img class="thumbnail" src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="72" height="72">`

export const productPriceWithDiscount = ({ price, discount }: Pick<ProductSummary, 'price' | 'discount'>) =>
  isGuest() ? html`<span class="price"><strong>${hiddenPrice()}</strong></span>` : priceWithDiscount(price, discount)
