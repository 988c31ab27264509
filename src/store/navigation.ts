// The store's screens: who may open them, and what they pass to the next one, such as the selected product.
import { isGuest } from '../core/account/currentAccount'
import { requireSectionAccess, requireSectionToBeOpen } from '../core/guards'
import { openScreen, pressEffectMs, redirectDelayMs } from '../core/navigation'
import { persistent, session } from '../core/storage/stores'
import { separatedFields, separatedTexts, text, textOrVide } from '../core/wire/codec'
import { storeConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'
import { type ProductSummary, productFields } from '../core/wire/store'

export const storeScreens = {
  home: 'HomeAplication_p2',
  class: 'HomeAplication_p2_class',
  product: 'HomeAplication_p2_produit',
  favourites: 'HomeAplication_p2_Favorite',
  cart: 'HomeAplication_p2_Panier',
  orders: 'HomeAplication_p2_HistoryListCommand',
  deliveryScan: 'HomeAplication_p2_HistoryListCommand_QR',
} as const satisfies Record<string, ScreenName>

/** Options for opening a screen. The delay lets the user see the effect of the tap. */
export const afterTapEffect = { target: 'content', delayMs: pressEffectMs } as const

// ---- Who may open them ----

export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** In the order in which the request for orders sends them. Users who may buy can always see their own orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** For all screens of the store except the list of orders. */
export const storeGuards = [requireSectionAccess(() => persistent.hasStore)]

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().enabled)

export const openStoreHome = (): void => {
  // Store the first screen as the current one. Otherwise, accounts without access to the store would be sent to the sign-in.
  session.contentScreen = storeScreens.home
  openScreen(storeScreens.home, { target: 'content', delayMs: redirectDelayMs })
}

// ---- The selected product or class ----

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
  if (origin === storeScreens.home) {
    session.storeClass = selectedClassCodec.write({ name: product.className, id: product.class })
  }
  openScreen(storeScreens.product, { ...afterTapEffect, params })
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

// ---- The order whose delivery the user confirms ----

// This key lacks the prefix that `session` adds to all its keys, so `session` can't read the value.
const deliveryKey = 'PAGE_TempValue'
const deliveryKind = 'VENTACHATLIVRAISON'

export const passOrderIdToDeliveryScan = (orderId: string): void =>
  sessionStorage.setItem(deliveryKey, `${deliveryKind}<@@>${orderId}`)

export const orderIdPassedToDeliveryScan = (): string | undefined => {
  const [kind, orderId = ''] = (sessionStorage.getItem(deliveryKey) ?? '').split('<@@>')
  return kind === deliveryKind ? orderId : undefined
}
