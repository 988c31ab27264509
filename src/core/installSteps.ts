// The steps of the installation, and how far the user has come:
//
//   index                       opens the first step, or the one where the user left off (`installScreen`)
//   Install__ApiInfoBaze        the user selects a language, a country and a city, or continues as a guest
//   Install_AcceptedReglement   fetches the country's settings, without displaying anything. `verificationSettings` says
//                               which of the next steps the country requires
//   Install_Telephonne          verifies the phone number
//   Install_Mail                verifies the e-mail address
//   Install_QR                  an advisor of the platform activates the phone
//   Install_GPS                 determines the phone's location
//   Compte_User                 lists the phone's users. This ends the installation: `rememberVerifications` stores what was
//                               verified, and `changeTokens.ts` the token that shows later whether it has to be repeated
//
// If the installation is repeated, users only verify what has changed since.
import { currentCountry, isGuest } from './account/currentAccount'
import { logSection, writeLog } from './console'
import { installTimeLimit } from './constants'
import type { Guard } from './guards'
import { localized } from './langjs'
import { openScreen, replaceAppWithScreen, waitUntilScreenCloses } from './navigation'
import { installState } from './storage/keys'
import { clearInstallation, clearInstallSteps } from './storage/resets'
import { persistent, session } from './storage/stores'
import { showMessage } from './ui/popup'
import type { Decoded } from './wire/codec'
import { md5Hex } from './wire/envelope'
import { verificationSettingsCodec } from './wire/install'
import type { ScreenName } from './wire/screenNames'

/**
 * Opens an installation screen, and stores its name, so that the app continues there after a restart. The promise never
 * resolves, so that a screen that is still loading stays hidden.
 */
export const openAndStoreInstallScreen = (screen: ScreenName, delayMs = 100): Promise<never> => {
  persistent.installScreen = screen
  openScreen(screen, { delayMs })
  return waitUntilScreenCloses()
}

// ---- Before the verifications: which ones are necessary ----

/** Stores what the country requires. If it requires the same as in the last installation, skips the completed verifications. */
export const planVerifications = (settings: string): void => {
  const hasEarlierSettings = persistent.verificationSettings !== ''
  const hasSameSettings = md5Hex(settings) === persistent.lastVerificationHash
  if (hasEarlierSettings && hasSameSettings) {
    // Continue with the location (4), or with none (5).
    persistent.nextVerification = verificationSettingsCodec.read(settings).requestsPosition ? '4' : '5'
    return
  }

  persistent.verificationSettings = settings
  if (!hasEarlierSettings) return
  // Sign the user out, and begin with the first verification.
  persistent.userId = ''
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.nextVerification = ''
}

// ---- After each step: which screen comes next ----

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

const finishSteps = (): ScreenName => {
  persistent.installState = installState.finished
  persistent.installScreen = ''
  persistent.startScreen = 'Compte_User'
  return 'Compte_User'
}

/** Moves on to the next verification or, if none is left, to the list of users. Returns the next screen. */
export const advanceInstallation = (): ScreenName => {
  // The servers send "vide" if the country requires no verifications. Clear it, because this installation and later ones
  // would mistake it for settings.
  if (persistent.verificationSettings === 'vide') persistent.verificationSettings = ''
  const mustVerify = persistent.verificationSettings !== '' && !isGuest()
  const verificationScreen = mustVerify ? advanceToNextVerification() : undefined
  const screen = verificationScreen ?? finishSteps()
  writeLog(logSection.installation, `Function_InfoCodeActivation : ${screen}`)
  return screen
}

export const openNextInstallScreen = (): void => openScreen(advanceInstallation(), { delayMs: 100 })

type SettingName = keyof Decoded<typeof verificationSettingsCodec>

/** Skips a verification that the user has completed during the last installation, with the same values of these settings. */
export const skipCompletedVerification =
  (...names: SettingName[]): Guard =>
  () => {
    if (persistent.lastVerificationSettings === '') return true
    const lastSettings = verificationSettingsCodec.read(persistent.lastVerificationSettings)
    const settings = verificationSettingsCodec.read(persistent.verificationSettings)
    const hasChanged = names.some(name => lastSettings[name] !== settings[name])
    if (!hasChanged) openNextInstallScreen()
    return hasChanged
  }

// ---- At the end: what the next installation can skip ----

export const rememberVerifications = (): void => {
  // "vide" if nothing had to be verified. An empty string would mean that no installation was finished.
  const settings = persistent.verificationSettings || 'vide'
  // `planVerifications` first compares this hash. If it's unchanged, all completed verifications are skipped.
  persistent.lastVerificationHash = md5Hex(settings)
  // Otherwise, these settings show which verifications have changed and must be repeated.
  persistent.lastVerificationSettings = settings
}

// ---- Starting again ----

const timeoutTexts = {
  fr: 'Le temps prévu pour l’installation est écoulé',
  ar: 'انتهى الوقت المخصص للتثبيت',
  en: 'You have exceeded the allowed time during the installation process',
}

export const restartInstallation = (delayMs = 500): void => {
  const wasGuest = isGuest()
  clearInstallation()
  clearInstallSteps()
  // Guests keep the theme. Without this state, the app's first screen would delete it.
  if (wasGuest) persistent.installState = installState.begun
  replaceAppWithScreen('index', delayMs)
}

const messageDisplayMs = 3500

/** Starts the installation again if the user stays on the current screen for too long. */
export const startInstallTimeout = (): void => {
  if (persistent.installState === installState.finished) return
  let secondsLeft = installTimeLimit
  // The timer ends when another screen opens, because every screen is a separate page.
  const timer = setInterval(() => {
    // Count seconds instead of comparing times, so that the user loses no time while the phone pauses the app.
    secondsLeft--
    if (secondsLeft > 0) return
    clearInterval(timer)
    showMessage('warning', localized(timeoutTexts))
    restartInstallation(messageDisplayMs)
  }, 1000)
}

// Exported under the names that the platform's documentation uses.
export {
  advanceInstallation as Function_InfoCodeActivation,
  restartInstallation as vide_LS_Temp,
  startInstallTimeout as fonction_ProtictionPageTime,
}
