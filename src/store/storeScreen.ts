// What the store's screens do alike: who may enter, and the menus above.
import { html } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU } from '../core/menus'
import { openScreen } from '../core/navigation'
import { notAllowedState } from '../core/notAllowedState'
import { screenToCheck } from '../core/request/unanswered'
import { granted, permissions } from '../core/rights'
import { type Guard, requireOpenSection, requireSectionAccess, type Screen, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, emptyState, type ImageUrl, loadingState, pageHead } from '../core/ui'
import { storeConfigCodec } from '../core/wire/configuration'
import type { RightName } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'
import { function_MENU3 } from './sideMenu'

export const storeHomeScreenName = 'HomeAplication_p2'
export const ordersScreenName = 'HomeAplication_p2_HistoryListCommand'

/** What the account may do in the store. */
export const readStoreConfig = () => storeConfigCodec.read(persistent.storeConfig)

/** An order without an answer may have been placed: whoever goes on in the store sees the orders first. */
const ordersFirst: Guard = () => {
  if (screenToCheck(ordersScreenName) !== ordersScreenName) return true
  openScreen(ordersScreenName, { in: 'content' })
  return false
}

const entry = requireSectionAccess(() => persistent.hasStore === 'y')
export const requireStoreAccess: Guard = name => ordersFirst(name) && entry(name)

/** For a screen that was opened without what it should show. */
export const goToStore = () => {
  session.contentScreen = storeHomeScreenName
  openScreen(storeHomeScreenName, { in: 'content', after: 100 })
}

export const requireOpenStore = requireOpenSection(() => readStoreConfig().Afiche !== 'n')

export const mayBuy = () => !isGuest() && granted(permissions(), 'spopvazuzozoduv_panier')

/** A product's picture in front of its words. */
export const thumbnail = (photo: string) =>
  html`<img class="thumbnail" src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="72" height="72">`

/** An empty list of the person's own says how it fills, and leads to where that begins. */
export const nothingYet = (text: unknown, how: Record<'fr' | 'ar' | 'en', string>, picture?: ImageUrl) =>
  emptyState(
    [text, html`<br>`, localized(how)],
    picture,
    granted(permissions(), 'spopvazuzozoduv_ny')
      ? button(Lang_txt[txt.store], () => openScreen(storeHomeScreenName, { in: 'content', after: 400 }), {
          kind: 'secondary',
        })
      : undefined,
  )

interface StoreScreen extends Pick<Screen, 'guards' | 'slides' | 'bind'> {
  name: ScreenName
  title: () => unknown
  subtitle?: () => unknown
  /** The arrow back stands before the title, in place of the store's own menu. */
  deeper?: true
  /** One of them is needed to see anything. */
  rights: RightName[]
  load: () => Promise<unknown>
  view: () => unknown
}

export const storeScreen = ({
  name,
  title,
  subtitle,
  deeper,
  rights,
  load,
  view,
  guards = [requireStoreAccess],
  ...of
}: StoreScreen) => {
  const allowed = () => granted(permissions(), ...rights)
  let loaded = false
  return screen({
    ...of,
    window: 'framed',
    menu: () => function_MENU('p2'),
    guards,
    load: async () => {
      if (allowed()) await load()
      loaded = true
    },
    view: () => html`
      ${pageHead(title(), {
        back: deeper && goBack,
        subtitle: loaded ? subtitle?.() : '',
        actions: deeper ? undefined : function_MENU3(name),
      })}
      ${allowed() ? (loaded ? view() : loadingState()) : notAllowedState()}`,
  })
}
