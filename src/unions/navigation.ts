// Navigation between the screens for managing a union's announcements and members.
import type { TemplateResult } from 'lit-html'
import type { Guard } from '../core/guards'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs, redirectDelayMs } from '../core/navigation'
import { joinScreenParams, noItem, requireScreenParams } from '../core/screenParams'
import { type IconName, type Tab, tabBar } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

export const unionHomeScreen = 'HomeAplication_SyndicatsDL_p1'

/** The kinds of screen parameters: for announcements (`ANONNCE`) and for members (`ABONNE`). */
type ParamsKind = 'ANONNCE' | 'ABONNE'

export const requireUnionScreenParams = (kind: ParamsKind): Guard =>
  requireScreenParams([kind], () => openScreen(unionHomeScreen, { target: 'content', delayMs: redirectDelayMs }))

export const openUnionScreen = (screen: ScreenName, paramsKind: ParamsKind): void =>
  openScreen(screen, { target: 'content', delayMs: pressEffectMs, params: joinScreenParams(paramsKind, noItem) })

type MemberTab = 'Abonne' | 'List' | 'Waiting'

/** All these screens need the same parameters, so switching tabs keeps them. */
export const memberListTabs = (activeTab: MemberTab): TemplateResult => {
  const tab = (name: MemberTab, id: string, icon: IconName, label: string): Tab => ({
    id,
    icon,
    label,
    active: name === activeTab,
    onTap: () => openScreen(`HomeAplication_SyndicatsDL_p3-${name}`, { target: 'content', delayMs: pressEffectMs }),
  })
  return tabBar(
    [
      tab('Abonne', 'idgoto_precherche', 'search', Lang_txt_G[txtG.searchByName]),
      tab('List', 'idgoto_prlist', 'list', Lang_txt[txt.allMembers]),
      tab('Waiting', 'idgoto_prwaiting', 'clock', Lang_txt[txt.membershipRequests]),
    ],
    { id: 'members_tabs', label: Lang_txt[txt.members], labelsBelow: true },
  )
}
