// Replaces a section's lists with a message while the platform has suspended the section.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import type { Publication } from './publication'

export const isSectionSuspended = ({ kind }: Publication): boolean =>
  kind.sectionKey !== undefined && persistent[kind.sectionKey] === 'n'

/**
 * Returns a screen with the message that the platform has suspended the section. It replaces the public list, or a list
 * of the account's own items. Returns undefined if the section isn't suspended, or if this list has no such message.
 */
export const sectionSuspendedMessageScreen = (
  publication: Publication,
  list: 'public' | 'own',
): ScreenDefinition | undefined => {
  if (!isSectionSuspended(publication)) return undefined
  // If the list has no such message, its guard opens the sign-in instead: see `requireItemsSectionAccess`.
  const hasMessage = publication.place.listsReplacedWhenSuspended === list
  if (!hasMessage) return undefined
  return defineScreen({
    window: 'framed',
    textTables: 'general',
    // The message only replaces the list for a while, so the app doesn't store it as the last screen.
    setsContentScreen: false,
    view: () =>
      emptyState(
        html`<strong>${Lang_txt_G[txtG.serviceSuspended]}</strong><br>${Lang_txt_G[txtG.comeBackLater]}`,
        publication.kind.picture,
      ),
  })
}
