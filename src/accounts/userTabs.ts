import type { TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { tabBar } from '../core/ui'

export type UserTab = 'users' | 'registration' | 'hidden'

/** The tabs of the sign-in screen. */
export const userTabs = (highlightedTab: UserTab, openTab: Record<UserTab, () => void>): TemplateResult =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        textId: 'txt_m1',
        icon: 'users',
        label: Lang_txt_G[txtG.userList],
        active: highlightedTab === 'users',
        onTap: openTab.users,
      },
      {
        id: 'idgoto_p2',
        icon: 'user-plus',
        label: Lang_txt_G[txtG.newUser],
        active: highlightedTab === 'registration',
        onTap: openTab.registration,
      },
      {
        id: 'idgoto_p3',
        icon: 'eye-off',
        label: Lang_txt_G[txtG.hiddenAccount],
        active: highlightedTab === 'hidden',
        // The setting is "n" or missing if users can't hide themselves.
        hidden: ['', 'n'].includes(persistent.canHideUsers),
        onTap: openTab.hidden,
      },
    ],
    { hidden: isGuest(), labelsBelow: true },
  )
