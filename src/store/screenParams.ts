// Passes the selected product, or the selected class of products, such as gloves, from one screen of the store to the next.
// Lists pass on all they know about a product, so that its page can show it before the servers respond.
import { isGuest } from '../core/account'
import { openScreen } from '../core/navigation'
import { session } from '../core/storage/stores'
import { separatedFields, separatedTexts, text, textOrVide } from '../core/wire/codec'
import { type ProductSummary, productFields } from '../core/wire/store'
import { afterTapEffect, storeScreens } from './screens'

/** Identifies how the user has opened a product: from a screen of the store, a notification or an advertisement. */
export const screenParamKinds = { store: 'STORS', notification: 'NOTIFICATION', advertisement: 'ADS' }

export const selectedClassCodec = separatedTexts('<@>', 'name', 'id')

const selectedProductCodec = separatedFields('<@@>', {
  kind: text,
  ...productFields,
  /** The code of the screen that opened the product: see `originCodes`. */
  origin: text,
  whatsapp: text,
  /** The selected quantity, and the id of the selected option. */
  quantity: text,
  option: textOrVide,
})

/**
 * A code for each screen of the store from which the user can open a product. The back button of the product's page uses
 * the code to return to that screen.
 */
const originCodes = {
  [storeScreens.home]: 'H',
  [storeScreens.class]: 'C',
  [storeScreens.favourites]: 'F',
  [storeScreens.cart]: 'P',
}
export type OriginScreen = keyof typeof originCodes

/** Returns the screen that the back button of a product's page opens. For an unknown code, this is the store's first screen. */
export const backButtonScreenName = (screenCode: string): OriginScreen => {
  const screens = Object.keys(originCodes) as OriginScreen[]
  return screens.find(screen => originCodes[screen] === screenCode) ?? storeScreens.home
}

export const productFromScreenParams = () => selectedProductCodec.read(session.screenParams)

interface Selection {
  quantity: number
  /** Undefined if the product has no options, or if the store no longer sells the option that the user had selected. */
  option: { id: string } | undefined
}

/** Stores the selected quantity and option, so that the product's page shows them again when it's reloaded or reopened. */
export const saveQuantityAndOption = ({ quantity, option }: Selection): void => {
  const product = productFromScreenParams()
  session.screenParams = selectedProductCodec.write({
    ...product,
    kind: screenParamKinds.store,
    quantity: String(quantity),
    // If the selected option is no longer available, keep its id, so that the page can say so.
    option: option?.id ?? product.option,
  })
}

/** Returns the product's price, or "0" for guests, who may not see it. "0" stands for no price. */
const priceUnlessGuest = ({ price }: ProductSummary) => (isGuest() ? '0' : price)

/**
 * Selects the product's class, such as gloves. The screen that lists the products of a class then shows this class, not
 * the one that the user opened last.
 */
const selectClassOf = (product: ProductSummary) => {
  session.storeClass = selectedClassCodec.write({ name: product.className, id: product.class })
}

/** Opens the page of a product. Its back button leads to the `origin` screen. */
export const openProduct = (
  product: ProductSummary,
  origin: OriginScreen,
  { quantity = '1', option = '' } = {},
): void => {
  session.screenParams = selectedProductCodec.write({
    // The page shows these values until the servers respond.
    ...product,
    kind: screenParamKinds.store,
    price: priceUnlessGuest(product),
    origin: originCodes[origin],
    quantity,
    option,
  })
  // The store's first screen has offers from all classes, such as gloves, so opening an offer there also selects its class.
  const hasOffersFromAllClasses = origin === storeScreens.home
  if (hasOffersFromAllClasses) selectClassOf(product)
  openScreen(storeScreens.product, afterTapEffect)
}
