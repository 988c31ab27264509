// Passes the selected product, or the selected class of products, such as gloves, from one screen of the store to the next.
// Lists pass on all they know about a product, so that its page can show it before the servers respond.
import { isGuest } from '../core/account/currentAccount'
import { openScreen } from '../core/navigation'
import { session } from '../core/storage/stores'
import { separatedFields, separatedTexts, text, textOrVide } from '../core/wire/codec'
import { type ProductSummary, productFields } from '../core/wire/store'
import { afterTapEffect, storeScreens } from './screens'

/** What has opened the product. For `store`, `originCode` says which screen. */
export const screenParamKinds = { store: 'STORS', notification: 'NOTIFICATION', advertisement: 'ADS' }

export const selectedClassCodec = separatedTexts('<@>', 'name', 'id')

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

export const backButtonScreenName = (originCode: string): OriginScreen => {
  const screens = Object.keys(originCodes) as OriginScreen[]
  return screens.find(screen => originCodes[screen] === originCode) ?? storeScreens.home
}

/** The id of the order whose notification has opened the list of orders. */
export const notifiedOrderId = (): string | undefined => {
  const [kind, orderId = ''] = session.screenParams.split('<@@>')
  return kind === screenParamKinds.notification ? orderId : undefined
}

export const productFromScreenParams = () => selectedProductCodec.read(session.screenParams)

/** The product's page shows the selection again when it's reloaded or reopened. */
export const saveQuantityAndOption = ({ quantity, option }: { quantity: number; option?: { id: string } }): void => {
  const product = productFromScreenParams()
  session.screenParams = selectedProductCodec.write({
    ...product,
    kind: screenParamKinds.store,
    quantity: String(quantity),
    // If the selected option is no longer available, keep its id, so that the page can say so.
    option: option?.id ?? product.option,
  })
}

export const openProduct = (
  product: ProductSummary,
  origin: OriginScreen,
  { quantity = '1', option = '' } = {},
): void => {
  session.screenParams = selectedProductCodec.write({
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
  if (origin === storeScreens.home) {
    session.storeClass = selectedClassCodec.write({ name: product.className, id: product.class })
  }
  openScreen(storeScreens.product, afterTapEffect)
}
