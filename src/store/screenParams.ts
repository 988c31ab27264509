// Passes the user's selection from one screen of the store to the next: a class of products, or a product. Lists pass on all
// they know about a product, so that its page can show it before the servers respond.
import { isGuest } from '../core/account'
import { openScreen } from '../core/navigation'
import { session } from '../core/storage/stores'
import { record, text, textOrVide } from '../core/wire/codec'
import { type ProductSummary, productFields } from '../core/wire/store'
import { afterTapEffect, storeScreens } from './screens'

/** Says who has stored the selected item: a screen of the store, a notification or an advertisement. */
export const screenParamKinds = { store: 'STORS', notification: 'NOTIFICATION', advertisement: 'ADS' }

export const selectedClassCodec = record('<@>', 'name', 'id')

const selectedProductCodec = record('<@@>', {
  kind: text,
  ...productFields,
  /** The code of the screen that opened the product: see `originCodes`. */
  origin: text,
  whatsapp: text,
  /** The quantity and the option's id that the user has selected. */
  quantity: text,
  option: textOrVide,
})

/** The screens that open products, with the codes by which the product's page knows where its back button leads. */
const originCodes = {
  [storeScreens.home]: 'H',
  [storeScreens.class]: 'C',
  [storeScreens.favourites]: 'F',
  [storeScreens.cart]: 'P',
}
export type OriginScreen = keyof typeof originCodes

/** Returns the screen with this code, or the store's first screen when the code is unknown. */
export const originScreen = (code: string) => {
  const screens = Object.keys(originCodes) as OriginScreen[]
  return screens.find(screen => originCodes[screen] === code) ?? storeScreens.home
}

export const selectedProduct = () => selectedProductCodec.read(session.screenParams)

interface Selection {
  quantity: number
  option: { id: string } | undefined
}

/** Stores the selected quantity and option, so that the product's page shows them again when it's reloaded or reopened. */
export const saveSelection = ({ quantity, option }: Selection) => {
  const stored = selectedProduct()
  session.screenParams = selectedProductCodec.write({
    ...stored,
    kind: screenParamKinds.store,
    quantity: String(quantity),
    // If the selected option is no longer available, keep its id, so that the page can say so.
    option: option?.id ?? stored.option,
  })
}

/** Opens the page of a product, which shows the values in `product` at once. Its back button leads to the `origin` screen. */
export const openProduct = (product: ProductSummary, origin: OriginScreen, { quantity = '1', option = '' } = {}) => {
  session.screenParams = selectedProductCodec.write({
    ...product,
    kind: screenParamKinds.store,
    // Guests may not see prices.
    price: isGuest() ? '0' : product.price,
    origin: originCodes[origin],
    quantity,
    option,
  })
  // The store's first screen shows offers from all classes. Opening an offer also selects the class of the product.
  if (origin === storeScreens.home) {
    session.storeClass = selectedClassCodec.write({ name: product.className, id: product.class })
  }
  openScreen(storeScreens.product, afterTapEffect)
}
