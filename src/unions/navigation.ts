// Navigation between a union's screens. A screen that is opened without the hand-over it needs redirects to the hub.

import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { requireScreenParams, setScreenParams } from '../core/screenParams'
import { type IconName, tabBar } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

export const hubScreenName = 'HomeAplication_SyndicatsDL_p1'

/** Requires a hand-over of one of these kinds. '' also allows opening the screen without any. */
export const requireUnionParams = (...kinds: ('ANONNCE' | 'ABONNE' | '')[]) =>
  requireScreenParams(kinds, () => openScreen(hubScreenName, { target: 'content', delayMs: 100 }))

/** Opens a screen about announcements or members. `id` selects a single one. */
export const openPart = (kind: 'ANONNCE' | 'ABONNE', screen: ScreenName, id = 'vide') => {
  setScreenParams(kind, id)
  openScreen(screen, { target: 'content', delayMs: 400 })
}

type Part = 'Abonne' | 'List' | 'Waiting'

const parts: { part: Part; id: string; icon: IconName; label: () => string }[] = [
  { part: 'Abonne', id: 'idgoto_precherche', icon: 'search', label: () => Lang_txt_G[txtG.searchByName] },
  { part: 'List', id: 'idgoto_prlist', icon: 'list', label: () => Lang_txt[txt.allMembers] },
  { part: 'Waiting', id: 'idgoto_prwaiting', icon: 'clock', label: () => Lang_txt[txt.membershipRequests] },
]

/** Tabs to search, list and admit members. All three screens use the hand-over from the hub. */
export const memberListTabs = (active: Part) =>
  tabBar(
    parts.map(({ part, id, icon, label }) => ({
      id,
      icon,
      label: label(),
      active: part === active,
      onTap: () => openScreen(`HomeAplication_SyndicatsDL_p3-${part}`, { target: 'content', delayMs: 400 }),
    })),
    { id: 'members_tabs', label: Lang_txt[txt.members], labelsBelow: true },
  )
