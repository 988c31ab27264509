// What the store's screens have in common, such as their menus, and what its lists of products share.
import { html, type TemplateResult } from 'lit-html'
import './store.css'
import { currentUserRights, hasAnyRight, missingRightsMessageWithAccountOffer } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { button, emptyState, type ImageUrl, loadingMessage, pageHeader } from '../core/ui'
import { storeRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'
import { afterTapEffect, storeScreens } from './screens'
import { storeGuards } from './storeAccess'
import { storeMenu } from './storeMenu'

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
  guards = storeGuards,
  ...options
}: StoreScreen): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(currentUserRights(), ...rights)
  let isLoaded = false

  const content = () => {
    if (!isAllowed()) return missingRightsMessageWithAccountOffer()
    return isLoaded ? view() : loadingMessage()
  }

  return defineScreen({
    ...options,
    window: 'framed',
    menu: () => sectionMenu(menuTab.store),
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
