// How users of this phone and the field for their PIN look wherever they are displayed.
import { html, nothing } from 'lit-html'
import { pinLength } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { runWhenPressEffectEnds } from '../core/navigation'
import { avatar, card, codeInput, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { inactiveReasons } from './refusals'

export interface ListedUser extends DeviceUser {
  /** How the servers found the user, if not by the device. */
  foundBy?: 'mail' | 'telephone'
}

export const userCard = (id: string, { state, pin, avatar: picture, foundBy, name }: ListedUser, onTap: () => void) => {
  const inactiveReason = inactiveReasons[state]
  const stateText = inactiveReason?.text() ?? Lang_txt_G[txtG.logIn]
  const foundByMark =
    foundBy && html`<img class="mark" src="img/webp/${foundBy}-24x24.png" alt="" width="20" height="20"> `
  return card(
    row({
      id,
      leading: avatar(picture),
      title: html`${foundByMark}${name}`,
      text: html`${stateText}<br>${Lang_txt_G[pin ? txtG.lockedWithPin : txtG.openAccess]}`,
      trailing: icon(inactiveReason?.icon ?? (pin ? 'lock' : 'chevron-right')),
      onTap: inactiveReason ? undefined : tapHandlerWithPressEffect(() => runWhenPressEffectEnds(onTap)),
    }),
  )
}

export const userPortrait = (user: Pick<DeviceUser, 'avatar' | 'name' | 'created'>) => html`
  <div class="portrait">
    ${avatar(user.avatar)}
    <strong>${user.name}</strong>
    <small>${user.created}</small>
  </div>`

interface PinInputOptions {
  id: string
  isChecking: boolean
  error?: unknown
  onComplete: (pin: string) => void
}

export const pinInput = ({ id, isChecking, error, onComplete }: PinInputOptions) => html`
  <p class="pin_status">${Lang_txt_G[isChecking ? txtG.checkingPin : txtG.enterPin]}</p>
  <div ?inert=${isChecking}>
    ${codeInput({
      id,
      length: pinLength,
      secret: true,
      label: Lang_txt_G[txtG.enterPin],
      error,
      // Old WebViews don't support `inert`, so the user can still type.
      onComplete: isChecking ? undefined : onComplete,
    })}
  </div>
  ${isChecking ? html`<span class="ring large"></span>` : nothing}`
