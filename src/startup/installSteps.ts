// Decides which installation screen comes next: a verification that the country requires or, at the end, the list of users.
import { currentCountry, isGuest } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import type { Guard } from '../core/guards'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'

/** In the order in which the user completes them. `persistent.nextVerification` is the number of the next one. */
const verifications = [
  { number: 1, setting: 'requestsPhone', screen: 'Install_Telephonne' },
  { number: 2, setting: 'requestsMail', screen: 'Install_Mail' },
  { number: 3, setting: 'requestsQr', screen: 'Install_QR' },
  { number: 4, setting: 'requestsPosition', screen: 'Install_GPS' },
] as const

const canBeSkipped = (screen: ScreenName) => {
  // "TousPays" stands for all countries that aren't in the list. Their phone numbers aren't verified.
  if (screen === 'Install_Telephonne') return currentCountry().country === 'TousPays'
  return screen === 'Install_GPS' && persistent.position !== ''
}

const advanceToNextVerification = (): ScreenName | undefined => {
  const settings = verificationSettingsCodec.read(persistent.verificationSettings)
  const nextNumber = Number(persistent.nextVerification || 1)
  const remaining = verifications.filter(({ number, setting }) => number >= nextNumber && settings[setting])
  for (const { number, screen } of remaining) {
    // Store the progress even if this verification is skipped, so that the app doesn't go back to earlier ones after a restart.
    persistent.nextVerification = String(number + 1)
    if (canBeSkipped(screen)) continue
    persistent.installScreen = screen
    return screen
  }
  return undefined
}

const finishInstallation = (): ScreenName => {
  persistent.installState = installState.finished
  persistent.installScreen = ''
  persistent.startScreen = 'Compte_User'
  return 'Compte_User'
}

/** Moves on to the next verification or, if none is left, finishes the installation. Returns the next screen. */
export const advanceInstallation = (): ScreenName => {
  // The servers send "vide" if the country requires no verifications. Clear it, because this installation and later ones
  // would mistake it for settings.
  if (persistent.verificationSettings === 'vide') persistent.verificationSettings = ''
  const mustVerify = persistent.verificationSettings !== '' && !isGuest()
  const verificationScreen = mustVerify ? advanceToNextVerification() : undefined
  const screen = verificationScreen ?? finishInstallation()
  writeLog(logSection.installation, `Function_InfoCodeActivation : ${screen}`)
  return screen
}

export const openNextInstallScreen = (): void => openScreen(advanceInstallation(), { delayMs: 100 })

/**
 * Opens an installation screen, and stores its name, so that the app continues there after a restart. The promise never
 * resolves, so that a screen that is still loading stays hidden.
 */
export const openAndStoreInstallScreen = (screen: ScreenName, delayMs = 100): Promise<never> => {
  persistent.installScreen = screen
  openScreen(screen, { delayMs })
  return waitUntilScreenCloses()
}

type SettingName = keyof Decoded<typeof verificationSettingsCodec>

/** Compares the settings with those of the last installation on this phone. */
const areSettingsUnchanged = (names: SettingName[]) => {
  const { lastVerificationSettings, verificationSettings } = persistent
  if (lastVerificationSettings === '') return false
  const lastSettings = verificationSettingsCodec.read(lastVerificationSettings)
  const settings = verificationSettingsCodec.read(verificationSettings)
  return names.every(name => lastSettings[name] === settings[name])
}

/** Skips a verification that the user has completed during the last installation, with the same settings. */
export const skipCompletedVerification =
  (...settingNames: SettingName[]): Guard =>
  () => {
    const isCompleted = areSettingsUnchanged(settingNames)
    if (isCompleted) openNextInstallScreen()
    return !isCompleted
  }

// Exported under the name that the platform's documentation uses.
export { advanceInstallation as Function_InfoCodeActivation }
