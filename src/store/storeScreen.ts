// What the store's screens have in common: access checks, menus, and messages for empty lists.
import { html, type TemplateResult } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { menuTab, sectionMenu } from '../core/menus'
import { missingRightsMessage } from '../core/missingRightsMessage'
import { openScreen } from '../core/navigation'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { currentUserRights, hasAnyRight } from '../core/rights'
import {
  defineScreen,
  type Guard,
  requireSectionAccess,
  requireSectionToBeOpen,
  type ScreenDefinition,
} from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, emptyState, type ImageUrl, loadingMessage, pageHeader } from '../core/ui'
import { storeConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'
import { afterTapEffect, storeScreens } from './screens'
import { storeMenu } from './storeMenu'

export const sectionTabs = (): TemplateResult | undefined => sectionMenu(menuTab.store)

export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** If a new or changed order got no response, opens the list of orders, so that the user can check it there. */
const showUnansweredOrderFirst: Guard = () => {
  // The notice on the list of orders can also be about another change.
  const hasUnansweredOrder = findUnconfirmedChange(storeScreens.orders)?.screenToCheck === storeScreens.orders
  if (!hasUnansweredOrder) return true
  openScreen(storeScreens.orders, { target: 'content' })
  return false
}

const requireStoreSection = requireSectionAccess(() => persistent.hasStore === 'y')

export const requireStoreAccess: Guard = name => showUnansweredOrderFirst(name) && requireStoreSection(name)

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().enabled !== 'n')

export const openStoreHome = (): void => {
  // Store the first screen as the current one. Otherwise, accounts without access to the store would be sent to the sign-in.
  session.contentScreen = storeScreens.home
  openScreen(storeScreens.home, { target: 'content', delayMs: 100 })
}

export const hasRightToOrder = (): boolean => !isGuest() && hasAnyRight(currentUserRights(), storeRights.buy)

/** The user also needs the right to buy: see `hasRightToOrder`. */
export const canAccountOrder = (): boolean => readStoreConfig().acceptsOrders === 'y'

export const productThumbnail = (photo: string): TemplateResult =>
  html`<img class="thumbnail" src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="72" height="72">`

export const emptyStoreListMessage = (
  text: unknown,
  hint: Record<'fr' | 'ar' | 'en', string>,
  picture?: ImageUrl,
): TemplateResult => {
  const openStore = () => openScreen(storeScreens.home, afterTapEffect)
  const canOpenStore = hasAnyRight(currentUserRights(), storeRights.enter)
  return emptyState(
    [text, html`<br>`, localized(hint)],
    picture,
    canOpenStore ? button(Lang_txt[txt.store], openStore, { kind: 'secondary' }) : undefined,
  )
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
  guards = [requireStoreAccess],
  ...options
}: StoreScreen): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(currentUserRights(), ...rights)
  let isLoaded = false

  const content = () => {
    if (!isAllowed()) return missingRightsMessage()
    return isLoaded ? view() : loadingMessage()
  }

  return defineScreen({
    ...options,
    window: 'framed',
    menu: sectionTabs,
    guards,
    load: async () => {
      if (isAllowed()) await load()
      isLoaded = true
    },
    view: () => {
      const controls = hasBackButton ? { back: goBack } : { actions: storeMenu(name) }
      return html`
        ${pageHeader(title(), { ...controls, subtitle: isLoaded ? subtitle?.() : '' })}
        ${content()}`
    },
  })
}
