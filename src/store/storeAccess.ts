// Decides who may open the store's screens and order there.
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { requireSectionAccess, requireSectionToBeOpen } from '../core/guards'
import { openScreen } from '../core/navigation'
import { persistent, session } from '../core/storage/stores'
import { storeConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import { storeScreens } from './navigation'

export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** In the order in which the request for orders sends them. Users who may buy can always see their own orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** For all screens of the store except the list of orders. */
export const storeGuards = [requireSectionAccess(() => persistent.hasStore)]

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().enabled)

export const openStoreHome = (): void => {
  // Store the first screen as the current one. Otherwise, accounts without access to the store would be sent to the sign-in.
  session.contentScreen = storeScreens.home
  openScreen(storeScreens.home, { target: 'content', delayMs: 100 })
}

export const userMayOrder = (): boolean => !isGuest() && hasAnyRight(storeRights.buy)

/** Whether the account may order. Its users also need the right to do so. */
export const accountMayOrder = (): boolean => readStoreConfig().acceptsOrders
