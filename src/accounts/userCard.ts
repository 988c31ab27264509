// The cards for the users of this phone, and the functions that sign a user in.
import { html, type TemplateResult } from 'lit-html'
import './deviceUsers.css'
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { formatSignInTime } from '../core/formats/times'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, runWhenPressEffectEnds } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { avatar, card, defaultAvatar, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { inactiveReasons } from './inactiveReasons'

interface Contact {
  contact: string
  state: string
}

/**
 * Returns the values that all requests about this phone's users contain. The servers find the users by device, phone number
 * and e-mail address.
 */
export const detailsOfThisPhone = (): {
  device: string
  phone: Contact
  mail: Contact
  position: string
  language: string
} => ({
  device: deviceInfo(deviceField.id),
  phone: {
    contact: persistent.phoneNumber,
    state: persistent.phoneNumberState,
  },
  mail: { contact: persistent.email, state: persistent.emailState },
  position: persistent.position,
  language: persistent.language,
})

// ---- Signing in ----

/** Stores the name and the picture of the user who is signing in, and the current time. */
export const storeUserProfile = ({ avatar, name }: Pick<DeviceUser, 'avatar' | 'name'>): void => {
  persistent.userPicture = avatar || defaultAvatar
  // Some users have no name. Store a space, because '' would count as missing data at the next start of the app.
  persistent.userName = name || ' '
  persistent.signInTime = formatSignInTime()
}

/** Signs the user in and opens the list of accounts. */
export const signIn = (userId: string, delayMs = 500) => {
  // Another user may have signed in while the PIN was being checked.
  if (persistent.userId) return
  writeLog(logSection.signIn, `User : ${userId}`)
  persistent.userId = userId
  openScreen('Compte_UserLogin', { delayMs })
}

/** Signs in a user who has no PIN, or who has already entered the PIN. */
export const signInWithoutPin = (user: DeviceUser): void => {
  storeUserProfile(user)
  signIn(user.id, 100)
}

// ---- The list ----

export const userAvatar = ({ avatar: picture, name }: Pick<DeviceUser, 'avatar' | 'name'>): TemplateResult =>
  avatar(name, picture)

interface UserCard {
  id: string
  /**
   * Set if the servers found the user by e-mail address or phone number rather than by device. Always `telephone` in the list
   * of hidden users.
   */
  foundBy?: 'mail' | 'telephone'
  onTap: () => void
}

/** Returns the user's name. If the user was found by e-mail address or phone number, an icon in front of the name says so. */
const nameWithContactPicture = (name: string, foundBy: UserCard['foundBy']) =>
  foundBy ? html`<img class="mark" src="img/webp/${foundBy}-24x24.png" alt="" width="20" height="20"> ${name}` : name

/** Returns a tap handler that calls `onTap` after the press effect of the card. */
const delayedTapHandler = (onTap: () => void) => {
  const callUnlessSignedIn = () => {
    // If somebody has signed in meanwhile, in another window, the tap could replace their stored name and picture.
    if (!persistent.userId) onTap()
  }
  // A new tap cancels an earlier one that is still waiting.
  return tapHandlerWithPressEffect(() => runWhenPressEffectEnds(callUnlessSignedIn))
}

/**
 * Returns a card for a user in the list. It shows whether the user can sign in, and whether a PIN is needed. An icon marks
 * users who were found by their phone number or e-mail address.
 */
export const userCard = (user: DeviceUser, { id, foundBy, onTap }: UserCard): TemplateResult => {
  const inactiveReason = inactiveReasons[user.ActiveCompte]
  const logIn = { text: () => Lang_txt_G[txtG.logIn], icon: user.pin ? 'lock' : 'chevron-right' } as const
  const { text: stateText, icon: stateIcon } = inactiveReason ?? logIn
  const lock = Lang_txt_G[user.pin ? txtG.lockedWithPin : txtG.openAccess]
  return card(
    row({
      id,
      leading: userAvatar(user),
      title: nameWithContactPicture(user.name, foundBy),
      text: html`${stateText()}<br>${lock}`,
      trailing: icon(stateIcon),
      onTap: inactiveReason ? undefined : delayedTapHandler(onTap),
    }),
  )
}

// Exported under the name that the platform's documentation uses.
export { signIn as function_goto_UserLogin }
