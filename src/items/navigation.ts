// The selected item, who may open its screens, and how these screens lead to each other. The screen parameters say which
// item is selected: first its kind, such as job ads, and then its id.
import { html } from 'lit-html'
import { openParentScreen } from '../core/back'
import { type Guard, requireSectionAccess } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs, redirectDelayMs, waitUntilScreenCloses } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { joinScreenParams, readScreenParams, requireScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import type { ItemState } from '../core/wire/items'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import type { Publication } from './publication'

/**
 * The last part of a screen's name, which says what the screen does with an item. Second-hand ads of advertisers have all of
 * these screens.
 */
type ItemScreenEnding = EndingOf<ScreenName>
type EndingOf<Name> = Name extends `HomeAplication_Anonnce_bonne_occasion_p1-${infer Ending}` ? Ending : never

export const itemScreenName = ({ place }: Publication, ending: ItemScreenEnding): ScreenName =>
  `${place.screenPrefix}${ending}` as ScreenName

/** The list of the account's own items in this state. Announcements have no such lists. */
export const ownListScreenName = ({ place }: Publication, state: string): ScreenName | undefined =>
  toScreenName(`${place.screenPrefix}myarticle_${state}`)

// ---- Selecting an item, and opening its screens ----

/** In the screen parameters, these replace the item's kind if a notification or an advertisement leads to it. */
export const fromNotification = 'NOTIFICATION'
export const fromAdvertisement = 'ADS'

/** In the screen parameters, this replaces the id of an item that the user is creating. */
export const newItemId = 'new'

/** Returns '' if no item is selected. */
export const selectedItemId = (): string => readScreenParams()[0] ?? ''

export const selectItem = ({ kind }: Publication, id: string): void => {
  session.screenParams = joinScreenParams(kind.code, id)
}

/** Selects the item with this id, and opens one of its screens. */
export const openItemScreen = (
  publication: Publication,
  ending: ItemScreenEnding,
  id: string,
  delayMs = pressEffectMs,
): void =>
  openScreen(itemScreenName(publication, ending), {
    target: 'content',
    delayMs,
    params: joinScreenParams(publication.kind.code, id),
  })

/** `textScreens.ts` says what follows. */
export const openNewItemForm = (publication: Publication): void => openItemScreen(publication, 'add', newItemId)

/** Opens the page where users manage one of their account's own items. */
export const openOwnItem = (publication: Publication, id: string, delayMs?: number): void =>
  openItemScreen(publication, 'myarticle_afiche', id, delayMs)

export const openOwnItemList = (publication: Publication, state: ItemState): void =>
  openScreen(itemScreenName(publication, `myarticle_${state}`), { target: 'content', delayMs: pressEffectMs })

export const openSectionHome = ({ place }: Publication, delayMs = pressEffectMs): void =>
  openScreen(place.homeScreen, { target: 'content', delayMs })

/** Never resolves, so that the caller doesn't continue while the screen opens. */
export const deselectItemAndGoBack = (): Promise<never> => {
  session.screenParams = ''
  openParentScreen()
  return waitUntilScreenCloses()
}

// ---- Who may open a screen ----

/** Opens the section's home screen unless an item of this publication is selected, or an item from `otherSources`. */
export const requireSelectedItem = (publication: Publication, ...otherSources: string[]): Guard => {
  const openHome = () => openSectionHome(publication, redirectDelayMs)
  const requireItem = requireScreenParams([publication.kind.code, ...otherSources], openHome)
  return screenName => {
    // Nothing is selected, so `requireItem` opens the home screen. Mark that screen as already open, so that accounts
    // without access to the section see it, too.
    if (session.screenParams === '') session.contentScreen = publication.place.homeScreen
    return requireItem(screenName)
  }
}

/** Opens the sign-in screen if the account has no access to the section. Announcements have no such restriction. */
export const requireItemsSectionAccess = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.sectionKey || persistent[kind.sectionKey])

export const isSectionSuspended = ({ kind }: Publication): boolean =>
  kind.sectionKey !== undefined && persistent[kind.sectionKey] === false

/** Replaces a screen with a message while the platform has suspended the section. */
export const suspendedSectionScreen = ({ kind }: Publication): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    textTables: 'general',
    // Don't open this screen again after a reload, because it only replaces another screen for a while.
    setsContentScreen: false,
    view: () =>
      emptyState(
        html`<strong>${Lang_txt_G[txtG.serviceSuspended]}</strong><br>${Lang_txt_G[txtG.comeBackLater]}`,
        kind.picture,
      ),
  })
