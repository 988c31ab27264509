// The cards for the users of this phone, and the function that signs them in.
import { html, type TemplateResult } from 'lit-html'
import './deviceUsers.css'
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { formatSignInTime } from '../core/formats/times'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, runWhenPressEffectEnds } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { avatar, card, defaultAvatar, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { inactiveReasons } from './inactiveReasons'

/** The servers find the users of a phone by its device id, the phone number and the e-mail address. */
export const detailsOfThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  phone: { contact: persistent.phoneNumber, state: persistent.phoneNumberState },
  mail: { contact: persistent.email, state: persistent.emailState },
  position: persistent.position,
  language: persistent.language,
})

/** Called when the user has entered their PIN, or needs none. */
export const signIn = ({ id, avatar, name }: Pick<DeviceUser, 'id' | 'avatar' | 'name'>): void => {
  // Somebody else may have signed in meanwhile, in another window.
  if (persistent.userId) return
  writeLog(logSection.signIn, `User : ${id}`)
  persistent.userPicture = avatar || defaultAvatar
  // Some users have no name. Store a space, because '' would count as missing data at the next start of the app.
  persistent.userName = name || ' '
  persistent.signInTime = formatSignInTime()
  persistent.userId = id
  openScreen('Compte_UserLogin', { delayMs: redirectDelayMs })
}

interface UserCard {
  id: string
  /** How the servers found the user, if not by the device. Always `telephone` in the list of hidden users. */
  foundBy?: 'mail' | 'telephone'
  onTap: () => void
}

export const userCard = (user: DeviceUser, { id, foundBy, onTap }: UserCard): TemplateResult => {
  const inactiveReason = inactiveReasons[user.ActiveCompte]
  const stateText = inactiveReason?.text() ?? Lang_txt_G[txtG.logIn]
  const stateIcon = inactiveReason?.icon ?? (user.pin ? 'lock' : 'chevron-right')
  return card(
    row({
      id,
      leading: avatar(user.name, user.avatar),
      title: foundBy
        ? html`<img class="mark" src="img/webp/${foundBy}-24x24.png" alt="" width="20" height="20"> ${user.name}`
        : user.name,
      text: html`${stateText}<br>${Lang_txt_G[user.pin ? txtG.lockedWithPin : txtG.openAccess]}`,
      trailing: icon(stateIcon),
      onTap: inactiveReason ? undefined : tapHandlerWithPressEffect(() => runWhenPressEffectEnds(onTap)),
    }),
  )
}

// Exported under the name that the platform's documentation uses.
export { signIn as function_goto_UserLogin }
