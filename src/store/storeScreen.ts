// What the store's screens have in common, such as their menus, and what its lists of products share.
import { html, nothing, type TemplateResult } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { loadingMessage, pageHeader } from '../core/ui'
import { onlineStoreMenuButtons, type StoreButton } from '../core/ui/storeMenuButtons'
import { storeRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'
import { cartBadgeText } from './cart'
import { afterTapEffect, ordersScreenRights, storeGuards, storeScreens } from './navigation'

export const productThumbnail = (photo: string): TemplateResult =>
  html`<img class="thumbnail" src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="72" height="72">`

const openFromStoreMenu = (screen: ScreenName): void => openScreen(screen, afterTapEffect)

/** The store's own menu, in the header of its screens: orders, favourites and cart. */
export const storeMenu = (currentScreen: ScreenName): TemplateResult | undefined => {
  if (isGuest()) return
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
      hidden: !hasAnyRight(...ordersScreenRights),
    }),
    menuButton(storeScreens.favourites, { id: 'afiche_Favorite', icon: 'heart', label: Lang_txt[txt.favouritesList] }),
    menuButton(storeScreens.cart, {
      id: 'afiche_Panier',
      wrapperId: 'div_afiche_Panier',
      icon: 'cart',
      label: Lang_txt[txt.cart],
      hidden: !hasAnyRight(storeRights.buy),
      badge: cartBadgeText(),
      badgeId: 'list_Panier_circle',
    }),
  ])
}

interface StoreScreen extends Pick<ScreenDefinition, 'guards' | 'slidesIn' | 'onFirstRender'> {
  name: ScreenName
  title: () => unknown
  subtitle?: () => unknown
  /** Shows a back button in the header, in place of the store's menu. */
  hasBackButton?: true
  /** The user needs at least one of these rights to see the content. */
  rights: RightName[]
  load: () => Promise<unknown>
  view: () => unknown
}

export const defineStoreScreen = ({
  name,
  title,
  subtitle,
  hasBackButton,
  rights,
  load,
  view,
  guards = storeGuards,
  ...options
}: StoreScreen): ScreenDefinition => {
  const isAllowed = hasAnyRight(...rights)
  let isLoaded = false

  return defineScreen({
    ...options,
    window: 'framed',
    menu: () => sectionMenu(menuTab.store),
    guards,
    load: async () => {
      if (!isAllowed) return
      await load()
      isLoaded = true
    },
    view: () => {
      const controls = hasBackButton ? { back: goBack } : { actions: storeMenu(name) }
      const content = isLoaded ? view() : loadingMessage()
      return html`
        ${pageHeader(title(), { ...controls, subtitle: subtitle?.() })}
        ${isAllowed ? content : nothing}`
    },
  })
}

// Exported under the names that the platform's documentation uses.
export { openFromStoreMenu as function_MENU3_GO, storeMenu as function_MENU3 }
