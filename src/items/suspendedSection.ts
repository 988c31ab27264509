// Replaces screens of a section with a message while the platform has suspended the section.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import type { Publication } from './publication'

export const isSectionSuspended = ({ kind }: Publication): boolean =>
  kind.sectionKey !== undefined && persistent[kind.sectionKey] === 'n'

/** The section's other lists open the sign-in screen instead: see `requireItemsSectionAccess`. */
export const needsSuspensionMessage = (publication: Publication, list: 'publicList' | 'ownLists'): boolean =>
  isSectionSuspended(publication) && publication.place.suspensionMessageReplaces === list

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
