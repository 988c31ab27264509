import type { TemplateResult } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { type IconName, tabBar } from '../core/ui'

export type UserTab = 'users' | 'registration' | 'hidden'

/** The tabs of the sign-in screen. */
export const userTabs = (highlightedTab: UserTab, openTab: Record<UserTab, () => void>): TemplateResult => {
  const tab = (name: UserTab, icon: IconName, label: string) => ({
    icon,
    label,
    active: name === highlightedTab,
    onTap: openTab[name],
  })
  // The setting is "n" or missing if users can't hide themselves.
  const cannotHide = ['', 'n'].includes(persistent.canHideUsers)
  return tabBar(
    [
      { ...tab('users', 'users', Lang_txt_G[txtG.userList]), id: 'idgoto_p1', textId: 'txt_m1' },
      { ...tab('registration', 'user-plus', Lang_txt_G[txtG.newUser]), id: 'idgoto_p2' },
      { ...tab('hidden', 'eye-off', Lang_txt_G[txtG.hiddenAccount]), id: 'idgoto_p3', hidden: cannotHide },
    ],
    { hidden: isGuest(), labelsBelow: true },
  )
}
