// Navigation between the screens with which a union manages its announcements and members.
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { requireScreenParams, setScreenParams } from '../core/screenParams'
import { type IconName, tabBar } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

export const hubScreenName = 'HomeAplication_SyndicatsDL_p1'

type ParamsKind = 'ANONNCE' | 'ABONNE'

/** Opens the hub instead, unless the screen has parameters of one of these kinds. '' stands for no parameters. */
export const requireUnionParams = (...kinds: (ParamsKind | '')[]) =>
  requireScreenParams(kinds, () => openScreen(hubScreenName, { target: 'content', delayMs: 100 }))

/** Opens a screen about announcements (`ANONNCE`) or members (`ABONNE`). `id` selects a single one. */
export const openUnionScreen = (screen: ScreenName, kind: ParamsKind, id = 'vide') => {
  setScreenParams(kind, id)
  openScreen(screen, { target: 'content', delayMs: 400 })
}

type MemberTab = 'Abonne' | 'List' | 'Waiting'

const memberTabs: { tab: MemberTab; id: string; icon: IconName; label: () => string }[] = [
  { tab: 'Abonne', id: 'idgoto_precherche', icon: 'search', label: () => Lang_txt_G[txtG.searchByName] },
  { tab: 'List', id: 'idgoto_prlist', icon: 'list', label: () => Lang_txt[txt.allMembers] },
  { tab: 'Waiting', id: 'idgoto_prwaiting', icon: 'clock', label: () => Lang_txt[txt.membershipRequests] },
]

/** Tabs to search, list and admit members. All three screens use the parameters that the hub has set. */
export const memberListTabs = (activeTab: MemberTab) =>
  tabBar(
    memberTabs.map(({ tab, id, icon, label }) => ({
      id,
      icon,
      label: label(),
      active: tab === activeTab,
      onTap: () => openScreen(`HomeAplication_SyndicatsDL_p3-${tab}`, { target: 'content', delayMs: 400 }),
    })),
    { id: 'members_tabs', label: Lang_txt[txt.members], labelsBelow: true },
  )
