// Decides who may open the store's screens and order there.
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { type Guard, requireSectionAccess, requireSectionToBeOpen } from '../core/guards'
import { openScreen } from '../core/navigation'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent, session } from '../core/storage/stores'
import { storeConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import { storeScreens } from './navigation'

export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** In the order in which the request for orders sends them. Users who may buy can always see their own orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** If a new or changed order got no response, opens the list of orders, so that the user can check it there. */
const showUnconfirmedOrderFirst: Guard = () => {
  // The notice on the list of orders can also be about another change.
  const hasUnconfirmedOrder = findUnconfirmedChange(storeScreens.orders)?.screenToCheck === storeScreens.orders
  if (!hasUnconfirmedOrder) return true
  openScreen(storeScreens.orders, { target: 'content' })
  return false
}

/** For all screens of the store except the list of orders. */
export const storeGuards = [showUnconfirmedOrderFirst, requireSectionAccess(() => persistent.hasStore)]

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().enabled)

export const openStoreHome = (): void => {
  // Store the first screen as the current one. Otherwise, accounts without access to the store would be sent to the sign-in.
  session.contentScreen = storeScreens.home
  openScreen(storeScreens.home, { target: 'content', delayMs: 100 })
}

export const userMayOrder = (): boolean => !isGuest() && hasAnyRight(storeRights.buy)

/** Whether the account may order. Its users also need the right to do so. */
export const accountMayOrder = (): boolean => readStoreConfig().acceptsOrders
