// The store's own menu, in the header of its screens: orders, favourites and cart.
import type { TemplateResult } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { openScreenThatReturnsHere } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { persistent } from '../core/storage/stores'
import { onlineStoreMenuButtons, type StoreButton } from '../core/ui/storeMenuButtons'
import { storeRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'
import { cartBadgeText } from './cart'
import { afterTapEffect, ordersScreenRights, storeScreens } from './screens'

const openFromStoreMenu = (screen: ScreenName): void => openScreenThatReturnsHere(screen, afterTapEffect)

export const storeMenu = (currentScreen: ScreenName): TemplateResult | undefined => {
  if (isGuest()) return
  const rights = currentUserRights()
  const menuButton = (screen: ScreenName, options: Omit<StoreButton, 'onTap'>): StoreButton => ({
    ...options,
    active: screen === currentScreen,
    onTap: () => openFromStoreMenu(screen),
  })
  return onlineStoreMenuButtons([
    menuButton(storeScreens.orders, {
      id: 'afiche_history',
      wrapperId: 'div_afiche_history',
      icon: 'history',
      label: Lang_txt[txt.sentOrders],
      hidden: !hasAnyRight(rights, ...ordersScreenRights),
    }),
    menuButton(storeScreens.favourites, { id: 'afiche_Favorite', icon: 'heart', label: Lang_txt[txt.favouritesList] }),
    menuButton(storeScreens.cart, {
      id: 'afiche_Panier',
      wrapperId: 'div_afiche_Panier',
      icon: 'cart',
      label: Lang_txt[txt.cart],
      hidden: !hasAnyRight(rights, storeRights.buy),
      badge: cartBadgeText(Number(persistent.cartCount) || 0),
      badgeId: 'list_Panier_circle',
    }),
  ])
}

// Exported under the names that the platform's documentation uses.
export { openFromStoreMenu as function_MENU3_GO, storeMenu as function_MENU3 }
