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

/**
 * The list of orders contains the user's own orders, so users who may buy can always open it. The request for the list contains
 * a flag for each of these rights, in this order.
 */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** Options for opening a screen. The delay lets the user see the effect of the tap. */
export const afterTapEffect = { target: 'content', delayMs: pressEffectMs } as const
