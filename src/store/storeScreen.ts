// Defines what the store's screens have in common: access checks, menus, and messages for empty lists.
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
import { type RightName, storeRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'
import { afterTapEffect, storeScreens } from './screens'
import { storeMenu } from './storeMenu'

/** Returns the tabs at the top of the screen, with the store selected. */
export const sectionTabs = (): TemplateResult | undefined => sectionMenu(menuTab.store)

/** Returns the store's settings for the current account. */
export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** Whether a change got no response, and the user can check on this screen if it was saved. */
const hasChangeToCheckOn = (screen: ScreenName) => findUnconfirmedChange(screen)?.screenToCheck === screen

/**
 * Opens the list of orders instead of this screen if a new or changed order got no response, so that the user can check it
 * there.
 */
const showUnansweredOrderFirst: Guard = () => {
  if (!hasChangeToCheckOn(storeScreens.orders)) return true
  openScreen(storeScreens.orders, { target: 'content' })
  return false
}

const requireStoreSection = requireSectionAccess(() => persistent.hasStore === 'y')

export const requireStoreAccess: Guard = name => showUnansweredOrderFirst(name) && requireStoreSection(name)

export const requireStoreToBeOpen = requireSectionToBeOpen(() => readStoreConfig().Afiche !== 'n')

/** Opens the store's first screen. Called if a screen was opened without the class or product that it should show. */
export const openStoreHome = (): void => {
  // Store the first screen as the current one. Otherwise, accounts without access to the store would be sent to the sign-in.
  session.contentScreen = storeScreens.home
  openScreen(storeScreens.home, { target: 'content', delayMs: 100 })
}

export const hasRightToOrder = (): boolean => !isGuest() && hasAnyRight(currentUserRights(), storeRights.buy)

/** Whether the account can order at all. The user also needs the right to buy: see `hasRightToOrder`. */
export const canAccountOrder = (): boolean => readStoreConfig().COMPTEGENERALMODPAIEMENTSTORS_active === 'y'

export const productThumbnail = (photo: string): TemplateResult =>
  html`<img class="thumbnail" src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="72" height="72">`

/**
 * Returns a message that says that a list is empty, with a hint on how to fill it. Users who may open the store also see
 * a button that opens it.
 */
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

/**
 * Defines a screen of the store. It shows a spinner while `load` fetches the data. Users without any of the `rights` see a
 * message instead of the content.
 */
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

  const header = () => {
    const controls = hasBackButton ? { back: goBack } : { actions: storeMenu(name) }
    return pageHeader(title(), { ...controls, subtitle: isLoaded ? subtitle?.() : '' })
  }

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
    view: () => html`
      ${header()}
      ${content()}`,
  })
}
