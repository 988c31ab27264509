// How a union's screens lead to each other: each says what it hands over, and the hub takes whoever comes with nothing.
import { requireHandOver, setHandOver } from '../core/handOver'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { type IconName, tabBar } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

export const hubScreenName = 'HomeAplication_SyndicatsDL_p1'

/** Lets in who was handed something of this kind, whatever it is; '' stands for nothing at all. */
export const requireUnionHandOver = (...kinds: ('ANONNCE' | 'ABONNE' | '')[]) =>
  requireHandOver(kinds, () => openScreen(hubScreenName, { in: 'content', after: 100 }))

/** What is handed over may be one of many, by its id. */
export const openPart = (kind: 'ANONNCE' | 'ABONNE', screen: ScreenName, id = 'vide') => {
  setHandOver(kind, id)
  openScreen(screen, { in: 'content', after: 400 })
}

type Part = 'Abonne' | 'List' | 'Waiting'

const parts: { part: Part; id: string; icon: IconName; label: () => string }[] = [
  { part: 'Abonne', id: 'idgoto_precherche', icon: 'search', label: () => Lang_txt_G[txtG.searchByName] },
  { part: 'List', id: 'idgoto_prlist', icon: 'list', label: () => Lang_txt[txt.allMembers] },
  { part: 'Waiting', id: 'idgoto_prwaiting', icon: 'clock', label: () => Lang_txt[txt.membershipRequests] },
]

/** Members are searched, listed, and let in. What the hub handed over serves all three. */
export const memberListTabs = (active: Part) =>
  tabBar(
    parts.map(({ part, id, icon, label }) => ({
      id,
      icon,
      label: label(),
      active: part === active,
      onTap: () => openScreen(`HomeAplication_SyndicatsDL_p3-${part}`, { in: 'content', after: 400 }),
    })),
    { id: 'members_tabs', label: Lang_txt[txt.members], below: true },
  )
