// Decides who may open the screens of a publication.
import { html } from 'lit-html'
import { type Guard, requireSectionAccess } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import { openSectionHome } from './navigation'
import type { Publication } from './publication'

/** In the screen parameters, these replace the item's kind if a notification or an advertisement leads to it. */
export const fromNotification = 'NOTIFICATION'
export const fromAdvertisement = 'ADS'

/**
 * Opens the section's home screen unless an item of this publication is selected, or an item from `otherSources`. Also
 * tells the app which item it is, because unsaved input is only restored for the same item.
 */
export const requireSelectedItem = (publication: Publication, ...otherSources: string[]): Guard => {
  const openHome = () => openSectionHome(publication, redirectDelayMs)
  const requireItem = requireScreenParams([publication.kind.code, ...otherSources], openHome)
  return screenName => {
    // Nothing is selected, so `requireItem` opens the home screen. Mark that screen as already open, because accounts
    // without access to the section would otherwise have to sign in.
    if (session.screenParams === '') session.contentScreen = publication.place.homeScreen
    return requireItem(screenName)
  }
}

/** Opens the sign-in screen if the account has no access to the section. Announcements have no such restriction. */
export const requireItemsSectionAccess = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.sectionKey || persistent[kind.sectionKey] === 'y')

export const isSectionSuspended = ({ kind }: Publication): boolean =>
  kind.sectionKey !== undefined && persistent[kind.sectionKey] === 'n'

/** The section's other lists open the sign-in screen instead: see `requireItemsSectionAccess`. */
export const needsSuspensionMessage = (publication: Publication, list: 'publicList' | 'ownLists'): boolean =>
  isSectionSuspended(publication) && publication.place.suspensionMessageReplaces === list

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
