// Signs a user of this phone in. The next screen then opens one of their accounts.
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { formatSignInTime } from '../core/formats/times'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { defaultAvatar } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'

/** The servers find the users of a phone by its device id, the phone number and the e-mail address. */
export const detailsOfThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  phone: { contact: persistent.phoneNumber, state: persistent.phoneNumberState },
  mail: { contact: persistent.email, state: persistent.emailState },
  position: persistent.position,
  language: persistent.language,
})

export const storeUserProfile = ({ avatar, name }: Pick<DeviceUser, 'avatar' | 'name'>): void => {
  persistent.userPicture = avatar || defaultAvatar
  // Some users have no name. Store a space, because '' would count as missing data at the next start of the app.
  persistent.userName = name || ' '
  persistent.signInTime = formatSignInTime()
}

export const signIn = (userId: string, delayMs = 500): void => {
  // Another user may have signed in while the PIN was being checked.
  if (persistent.userId) return
  writeLog(logSection.signIn, `User : ${userId}`)
  persistent.userId = userId
  openScreen('Compte_UserLogin', { delayMs })
}

/** Doesn't ask for the PIN, because the user has none or has already entered it. */
export const storeProfileAndSignIn = (user: DeviceUser): void => {
  storeUserProfile(user)
  signIn(user.id, redirectDelayMs)
}

// Exported under the name that the platform's documentation uses.
export { signIn as function_goto_UserLogin }
