// The steps of the installation, and how far the user has come:
//
//   index                       opens the first step, or the one where the user left off (`installScreen`)
//   Install_GPS                 determines the phone's location if the servers require it before the first screen
//   Install__ApiInfoBaze        the user selects a language, a country and a city, or continues as a guest
//   Install_AcceptedReglement   fetches the country's settings, without displaying anything. `verificationSettings` says
//                               which of the next steps the country requires
//   Install_Telephonne          verifies the phone number
//   Install_Mail                verifies the e-mail address
//   Install_QR                  an advisor of the platform activates the phone
//   Install_GPS                 determines the phone's location
//   Compte_User                 lists the phone's users
//
// If the installation is repeated (`restartOutdatedInstallation`), users only select and verify what has changed since. They stay
// signed in if the country requires nothing new, and `Compte_User` then opens their accounts.
import { currentCountry, isGuest } from './account/currentAccount'
import { logSection, writeLog } from './console'
import { installTimeLimit } from './constants'
import { localized } from './langjs'
import { openScreen, redirectDelayMs, replaceAppWithScreen, waitUntilScreenCloses } from './navigation'
import { acceptPendingToken } from './request/changeTokens'
import { installState } from './storage/keys'
import { clearInstallation } from './storage/resets'
import { persistent } from './storage/stores'
import { showMessageUntilNextScreen } from './ui/popup'
import { md5Hex } from './wire/envelope'
import { verificationSettingsCodec } from './wire/install'
import type { ScreenName } from './wire/screenNames'

/**
 * Opens an installation screen, and stores its name, so that the app continues there after a restart. The promise never
 * resolves, so that a screen that is still loading stays hidden.
 */
export const openAndStoreInstallScreen = (screen: ScreenName, delayMs = redirectDelayMs): Promise<never> => {
  persistent.installScreen = screen
  openScreen(screen, { delayMs })
  return waitUntilScreenCloses()
}

// ---- After each step: which screen comes next ----

/**
 * In the order in which the user completes them. `persistent.nextVerification` is the number of the next one. The country's
 * settings say whether it is required, and may contain a detail, such as whether the user needs a code.
 */
const verifications = [
  { number: 1, screen: 'Install_Telephonne', isRequired: 'requestsPhone', detail: 'verifiesPhone' },
  { number: 2, screen: 'Install_Mail', isRequired: 'requestsMail', detail: 'verifiesMail' },
  { number: 3, screen: 'Install_QR', isRequired: 'requestsQr', detail: 'qrVersion' },
  { number: 4, screen: 'Install_GPS', isRequired: 'requestsPosition', detail: 'requestsPosition' },
] as const

const canBeSkipped = ({ screen, isRequired, detail }: (typeof verifications)[number]) => {
  if (screen === 'Install_GPS') return persistent.position !== ''
  // "TousPays" stands for all countries that aren't in the list. Their phone numbers aren't verified.
  if (screen === 'Install_Telephonne' && currentCountry().country === 'TousPays') return true
  // The user has completed it during the last installation, unless its settings have changed since.
  const current = verificationSettingsCodec.read(persistent.verificationSettings)
  const last = verificationSettingsCodec.read(persistent.lastVerificationSettings)
  return current[isRequired] === last[isRequired] && current[detail] === last[detail]
}

const findNextVerification = () => {
  if (isGuest()) return undefined
  const required = verificationSettingsCodec.read(persistent.verificationSettings)
  const nextNumber = Number(persistent.nextVerification || 1)
  return verifications.find(
    verification =>
      verification.number >= nextNumber && required[verification.isRequired] && !canBeSkipped(verification),
  )
}

/** Moves on to the next verification or, if none is left, to the list of users. Returns the next screen. */
export const advanceInstallation = (): ScreenName => {
  const verification = findNextVerification()
  const screen = verification?.screen ?? 'Compte_User'
  writeLog(logSection.installation, `Function_InfoCodeActivation : ${screen}`)
  if (verification) {
    // The app continues here after a restart.
    persistent.nextVerification = String(verification.number + 1)
    persistent.installScreen = screen
  } else {
    persistent.installState = installState.finished
    persistent.installScreen = ''
    persistent.startScreen = screen
  }
  return screen
}

export const openNextInstallScreen = (): void => openScreen(advanceInstallation(), { delayMs: redirectDelayMs })

// ---- Whenever `Compte_User` opens ----

/** Stores the settings and the token with which the app later compares those of the servers, to notice changes. */
export const recordInstallation = (): void => {
  // The next installation compares these settings with the servers' response, which is "vide" if nothing has to be verified.
  const settings = persistent.verificationSettings || 'vide'
  persistent.lastVerificationHash = md5Hex(settings)
  persistent.lastVerificationSettings = settings
  acceptPendingToken()
}

// ---- Starting again ----

const timeoutTexts = {
  fr: 'Le temps prévu pour l’installation est écoulé',
  ar: 'انتهى الوقت المخصص للتثبيت',
  en: 'You have exceeded the allowed time during the installation process',
}

/** Keeps the language and the theme. */
export const restartInstallation = (delayMs = redirectDelayMs): void => {
  clearInstallation()
  persistent.installScreen = 'Install__ApiInfoBaze'
  replaceAppWithScreen('Install__ApiInfoBaze', delayMs)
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
    showMessageUntilNextScreen('warning', localized(timeoutTexts))
    restartInstallation(messageDisplayMs)
  }, 1000)
}

// Exported under the names that the platform's documentation uses.
export {
  advanceInstallation as Function_InfoCodeActivation,
  restartInstallation as vide_LS_Temp,
  startInstallTimeout as fonction_ProtictionPageTime,
}
