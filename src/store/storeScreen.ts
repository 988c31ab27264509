// What the store's screens have in common: their names, who may open them, and their menu.
import { html, nothing, type TemplateResult } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { requireSectionAccess, requireSectionToBeOpen } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, redirectDelayMs } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { icon, loadingMessage, pageHeader, tapHandlerWithPressEffect } from '../core/ui'
import { storeConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'
import { cartBadgeText } from './cart'

export const storeScreens = {
  home: 'HomeAplication_p2',
  class: 'HomeAplication_p2_class',
  product: 'HomeAplication_p2_produit',
  favourites: 'HomeAplication_p2_Favorite',
  cart: 'HomeAplication_p2_Panier',
  orders: 'HomeAplication_p2_HistoryListCommand',
  deliveryScan: 'HomeAplication_p2_HistoryListCommand_QR',
} as const satisfies Record<string, ScreenName>

export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

// ---- Who may open the screens ----

/** For all screens of the store except the list of orders. */
export const storeGuards = [requireSectionAccess(() => persistent.hasStore)]

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().enabled)

/** In the order in which the request for orders sends them. Users who may buy can always see their own orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

/** For a screen that has nothing to show, because no product or class is selected. */
export const openStoreHome = (): void =>
  // As the current screen, the store's home opens even without access to the store. Otherwise, it would open the sign-in.
  openScreen(storeScreens.home, { delayMs: redirectDelayMs, sessionValues: { contentScreen: storeScreens.home } })

// ---- The menu beside the title, which leads to the orders, the favourites and the cart ----

const openFromStoreMenu = (screen: ScreenName): void => openScreen(screen, { delayMs: pressEffectMs })

/** The platform's documentation uses the names in the ids of the buttons. */
const menuButtons = () =>
  [
    {
      name: 'history',
      screen: storeScreens.orders,
      icon: 'history',
      label: Lang_txt[txt.sentOrders],
      isAllowed: hasAnyRight(...ordersScreenRights),
    },
    {
      name: 'Favorite',
      screen: storeScreens.favourites,
      icon: 'heart',
      label: Lang_txt[txt.favouritesList],
      isAllowed: true,
    },
    {
      name: 'Panier',
      screen: storeScreens.cart,
      icon: 'cart',
      label: Lang_txt[txt.cart],
      isAllowed: hasAnyRight(storeRights.buy),
    },
  ] as const

export const storeMenu = (currentScreen: ScreenName): TemplateResult | undefined => {
  if (isGuest()) return
  const count = cartBadgeText()
  const cartBadge = html`<span id="list_Panier_circle" class="badge tone_red" ?hidden=${!count}>${count}</span>`
  const menuButton = ({ name, screen, icon: iconName, label, isAllowed }: ReturnType<typeof menuButtons>[number]) => {
    const isCurrent = screen === currentScreen
    return html`
      <div id="div_afiche_${name}" ?hidden=${!isAllowed}>
        <button type="button" id="afiche_${name}" class="buton_image2 ${isCurrent ? 'buton_image2Active' : ''}"
          aria-current=${isCurrent ? 'page' : nothing} @click=${tapHandlerWithPressEffect(() => openFromStoreMenu(screen))}>
          ${icon(iconName)} <span class="unseen">${label}</span> ${screen === storeScreens.cart ? cartBadge : nothing}
        </button>
      </div>`
  }
  return html`<div class="store_bar">${menuButtons().map(menuButton)}</div>`
}

// ---- The definition of a screen ----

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
