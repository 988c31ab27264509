import { pressEffectMs } from '../core/navigation'
import { storeRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'

export const storeScreens = {
  home: 'HomeAplication_p2',
  class: 'HomeAplication_p2_class',
  product: 'HomeAplication_p2_produit',
  favourites: 'HomeAplication_p2_Favorite',
  cart: 'HomeAplication_p2_Panier',
  orders: 'HomeAplication_p2_HistoryListCommand',
  deliveryScan: 'HomeAplication_p2_HistoryListCommand_QR',
} as const satisfies Record<string, ScreenName>

/** In the order in which the request for orders sends them. Users who may buy can always see their own orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** Options for opening a screen. The delay lets the user see the effect of the tap. */
export const afterTapEffect = { target: 'content', delayMs: pressEffectMs } as const
