// Decides which installation screen comes next: a verification that the country requires or, at the end, the list of users.
import { currentCountry } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { verificationSettingsCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'

/**
 * The verifications, in the order in which the user completes them. `persistent.nextVerification` is the number of the next
 * verification.
 */
const verifications = [
  { number: 1, setting: 'state_TELE', screen: 'Install_Telephonne' },
  { number: 2, setting: 'state_MAIL', screen: 'Install_Mail' },
  { number: 3, setting: 'state_QR', screen: 'Install_QR' },
  { number: 4, setting: 'state_GPS', screen: 'Install_GPS' },
] as const

/** Whether the verification on this screen can be skipped, although the country requires it. */
const isUnnecessary = (screen: ScreenName) => {
  // "TousPays" stands for all countries that aren't in the list. Their phone numbers aren't verified.
  if (screen === 'Install_Telephonne') return currentCountry().country === 'TousPays'
  return screen === 'Install_GPS' && persistent.position !== ''
}

/** Returns the required verifications that are left. */
const findRemainingVerifications = () => {
  const settings = verificationSettingsCodec.read(persistent.verificationSettings)
  const nextNumber = Number(persistent.nextVerification || 1)
  return verifications.filter(({ number, setting }) => number >= nextNumber && settings[setting])
}

/** Moves on to the next verification, and returns its screen, or undefined if none is left. */
const advanceToNextVerification = (): ScreenName | undefined => {
  for (const { number, screen } of findRemainingVerifications()) {
    // Store the progress even if this verification is skipped, so that the app doesn't go back to earlier ones after a restart.
    persistent.nextVerification = String(number + 1)
    if (isUnnecessary(screen)) continue
    persistent.installScreen = screen
    return screen
  }
  return undefined
}

/** Stores that the installation is finished, and returns the next screen, which is the list of users. */
const finishInstallation = (): ScreenName => {
  persistent.installState = installState.finished
  persistent.installScreen = ''
  persistent.startScreen = 'Compte_User'
  return 'Compte_User'
}

/** Whether a guest is using the phone. Guests don't have to verify anything. */
const isUsedByGuest = () => !['', guestMode.off, guestMode.wantsAccount].includes(persistent.guestMode)

/**
 * Returns the screen of the next verification. If none is left, finishes the installation, and returns the screen with the list
 * of users.
 */
const nextScreen = () => {
  // The servers send "vide" if the country requires no verifications. Clear it, because a later installation would mistake it
  // for settings.
  if (persistent.verificationSettings === 'vide') persistent.verificationSettings = ''
  const mustVerify = persistent.verificationSettings !== '' && !isUsedByGuest()
  const verificationScreen = mustVerify ? advanceToNextVerification() : undefined
  return verificationScreen ?? finishInstallation()
}

/** Returns the next installation screen, and stores its name, so that the app continues there after a restart. */
export const nextInstallScreen = () => {
  const screen = nextScreen()
  writeLog(logSection.installation, `Function_InfoCodeActivation : ${screen}`)
  return screen
}

// Exported under the name that the platform's documentation uses.
export { nextInstallScreen as Function_InfoCodeActivation }
