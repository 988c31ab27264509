// What is stored on the phone when the app starts, and the screens that a start can open.
import { logSection, Function_console as writeLog } from '../core/console'
import {
  LS_arry_usercompte as accountKeys,
  LS_arry_Install as installationKeys,
  versionCode_webViewChecker_Android as minWebViewVersion,
  LS_arry_user as userKeys,
} from '../core/constants'
import { exitApp } from '../core/device/app'
import { deviceField, function_deviceinfox as deviceInfo } from '../core/device/info'
import { openWebViewStorePage, webViewVersionCode } from '../core/device/webView'
import { openScreen, openScreenIfExists } from '../core/navigation'
import { installState, type PersistentKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'

/** What the stored data says about the installation. The letters are given by the platform and appear in the log. */
export const startState = {
  notInstalled: 'A',
  installationUnfinished: 'B',
  ready: 'C',
  accountDataMissing: 'D',
  installationOutdated: 'K',
  userDataMissing: 'Z',
} as const

export type StartState = (typeof startState)[keyof typeof startState]

/** The start state for each stored value of `installState`. */
const statesByInstallState = new Map<string, StartState>([
  [installState.begun, startState.installationUnfinished],
  [installState.finished, startState.ready],
  // The app-wide token has changed.
  [installState.outdated, startState.installationOutdated],
])

/** The results of a check whether data is stored. The texts are given by the platform. */
const dataCheck = { complete: 'ON', incomplete: 'VIDE' } as const

/** Returns a function that checks whether all these keys have a stored value. */
const checkKeys = (keys: readonly PersistentKey[]) => () =>
  keys.every(key => persistent[key]) ? dataCheck.complete : dataCheck.incomplete

const checkInstallationData = checkKeys(installationKeys)
const checkUserData = checkKeys(userKeys)
const checkAccountData = checkKeys(accountKeys)

/**
 * Checks whether all data of a finished installation are stored. If some are missing, returns the start state for this case,
 * otherwise undefined.
 */
const findMissingData = (): StartState | undefined => {
  if (checkInstallationData() === dataCheck.incomplete) return startState.notInstalled
  if (checkUserData() === dataCheck.incomplete) return startState.userDataMissing
  if (checkAccountData() === dataCheck.incomplete) return startState.accountDataMissing
  return undefined
}

/**
 * Returns how far the installation on this phone has got, or which of its data are missing. Only the first check after the app
 * was launched, or after the installation was cleared, looks for missing data. Later ones rely on `installState`.
 */
const checkInstallation = (): StartState => {
  const isFirstCheck = !session.isInstallationChecked
  session.isInstallationChecked = 'ON'
  const state = statesByInstallState.get(persistent.installState) ?? startState.notInstalled
  if (state === startState.ready && isFirstCheck) return findMissingData() ?? state
  return state
}

/** Returns the start state. If an update has decided whether to delete the stored data, nothing else is checked. */
const determineStartState = (): StartState => {
  const { wipeOnStart } = persistent
  if (wipeOnStart === '') return checkInstallation()
  const mustDeleteData = wipeOnStart === 'y'
  return mustDeleteData ? startState.notInstalled : startState.ready
}

/** Returns the start state, and logs it. */
const checkStartState = () => {
  const state = determineStartState()
  writeLog(logSection.installation, `Chek_localStorage : ${persistent.installState || 'vide'} : ${state}`)
  return state
}

/** Opens the screen where the user selects a language and a country. */
export const openFirstInstallScreen = (): void => {
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze', { delayMs: 100 })
}

/**
 * Opens the app store, where the user can update the WebView, and a screen that asks them to do so and then closes the app.
 * Without the app store, they can't update it, so the app closes.
 */
const requestWebViewUpdate = async () => {
  const hasOpenedStore = await openWebViewStorePage()
  if (hasOpenedStore) return openScreen('PageEvents_webViewChecker')
  alert('Error : Google Play')
  setTimeout(exitApp, 1000)
}

/** Starts the installation if the phone can display the app. On Android, that depends on the version of the WebView. */
const startInstallation = async (): Promise<void> => {
  const platform = deviceInfo(deviceField.platform)
  if (platform === 'iOS') return openFirstInstallScreen()
  if (platform !== 'Android') return openScreen('PageEvents_DeviceNotSupported')

  const webViewVersion = await webViewVersionCode().catch(() => 0)
  const isWebViewSupported = webViewVersion >= minWebViewVersion
  if (!isWebViewSupported) return requestWebViewUpdate()
  openFirstInstallScreen()
}

/** Forgets the entered account, and opens the sign-in, which stores the account again with its current tokens. */
const openSignIn = () => {
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.startScreen = 'Compte_UserLogin'
  openScreen('Compte_UserLogin', { delayMs: 100 })
}

/** Opens the screen where the user left off. If the session has ended, the user has to sign in to the account first. */
const openLastScreenOrSignIn = () => {
  const hasSession = session.sessionToken !== ''
  if (!hasSession) return openSignIn()
  const hasOpenedLastScreen = openScreenIfExists(persistent.startScreen)
  if (hasOpenedLastScreen) return
  persistent.startScreen = 'Home'
  openScreen('Home', { delayMs: 100 })
}

// The platform's documents call these functions by the names after `as`.
export {
  checkAccountData as Function_TestlNFO_usercompte,
  checkInstallationData as Function_TestlNFO_Install,
  checkStartState as Chek_localStorage,
  checkUserData as Function_TestlNFO_user,
  openLastScreenOrSignIn as Chek_TokenData,
  startInstallation as function_webViewChecker_DeviceNotSupported,
}
