import { html, type TemplateResult } from 'lit-html'
import './deviceUsers.css'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { runWhenPressEffectEnds } from '../core/navigation'
import { avatar, card, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { inactiveReasons } from './refusals'

interface UserCard {
  id: string
  /** How the servers found the user, if not by the device. Always `telephone` in the list of hidden users. */
  foundBy?: 'mail' | 'telephone'
  onTap: () => void
}

export const userCard = (user: DeviceUser, { id, foundBy, onTap }: UserCard): TemplateResult => {
  const inactiveReason = inactiveReasons[user.state]
  const stateText = inactiveReason?.text() ?? Lang_txt_G[txtG.logIn]
  const stateIcon = inactiveReason?.icon ?? (user.pin ? 'lock' : 'chevron-right')
  return card(
    row({
      id,
      leading: avatar(user.avatar),
      title: foundBy
        ? html`<img class="mark" src="img/webp/${foundBy}-24x24.png" alt="" width="20" height="20"> ${user.name}`
        : user.name,
      text: html`${stateText}<br>${Lang_txt_G[user.pin ? txtG.lockedWithPin : txtG.openAccess]}`,
      trailing: icon(stateIcon),
      onTap: inactiveReason ? undefined : tapHandlerWithPressEffect(() => runWhenPressEffectEnds(onTap)),
    }),
  )
}
