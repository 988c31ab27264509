// Checks which data is stored on the phone when the app starts, and opens the installation, the sign-in or the last screen.
import { logSection, writeLog } from '../core/console'
import { accountKeys, installationKeys, minWebViewVersion, userKeys } from '../core/constants'
import { exitApp } from '../core/device/app'
import { deviceField, deviceInfo } from '../core/device/info'
import { openWebViewStorePage, webViewVersionCode } from '../core/device/webView'
import { openScreen, openScreenIfExists } from '../core/navigation'
import { installState, type PersistentKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'

/** The states of the stored data, with the platform's letters for them, which appear in the log. */
export const startState = {
  notInstalled: 'A',
  installationUnfinished: 'B',
  ready: 'C',
  accountDataMissing: 'D',
  installationOutdated: 'K',
  userDataMissing: 'Z',
} as const

export type StartState = (typeof startState)[keyof typeof startState]

const statesByInstallState = new Map<string, StartState>([
  [installState.begun, startState.installationUnfinished],
  [installState.finished, startState.ready],
  // Stored when data that all users share has changed, so the installation has to be repeated.
  [installState.outdated, startState.installationOutdated],
])

/** The platform defines these strings. */
const dataCheck = { complete: 'ON', incomplete: 'VIDE' } as const

const checkKeys = (keys: readonly PersistentKey[]) => () =>
  keys.every(key => persistent[key]) ? dataCheck.complete : dataCheck.incomplete

const checkInstallationData = checkKeys(installationKeys)
const checkUserData = checkKeys(userKeys)
const checkAccountData = checkKeys(accountKeys)

const findMissingData = (): StartState | undefined => {
  if (checkInstallationData() === dataCheck.incomplete) return startState.notInstalled
  if (checkUserData() === dataCheck.incomplete) return startState.userDataMissing
  if (checkAccountData() === dataCheck.incomplete) return startState.accountDataMissing
  return undefined
}

const checkInstallation = (): StartState => {
  // `isInstallationChecked` is empty until the first check after the app was started, or after the installation was cleared.
  const isFirstCheck = session.isInstallationChecked === ''
  session.isInstallationChecked = 'ON'
  const state = statesByInstallState.get(persistent.installState) ?? startState.notInstalled
  // Only the first check looks for missing data. Later checks rely on `installState`.
  if (state === startState.ready && isFirstCheck) return findMissingData() ?? state
  return state
}

const determineStartState = (): StartState => {
  // If the update screen has stored whether to delete the data, only this counts.
  const { wipeOnStart } = persistent
  if (wipeOnStart === '') return checkInstallation()
  return wipeOnStart === 'y' ? startState.notInstalled : startState.ready
}

export const checkStartState = () => {
  const state = determineStartState()
  writeLog(logSection.installation, `Chek_localStorage : ${persistent.installState || 'vide'} : ${state}`)
  return state
}

/** Opens the screen where the user selects a language and a country. */
export const openFirstInstallStep = (): void => {
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze', { delayMs: 100 })
}

const requestWebViewUpdate = async () => {
  const hasOpenedStore = await openWebViewStorePage()
  if (hasOpenedStore) return openScreen('PageEvents_webViewChecker')
  alert('Error : Google Play')
  setTimeout(exitApp, 1000)
}

export const startInstallation = async (): Promise<void> => {
  const platform = deviceInfo(deviceField.platform)
  if (platform === 'iOS') return openFirstInstallStep()
  if (platform !== 'Android') return openScreen('PageEvents_DeviceNotSupported')

  const webViewVersion = await webViewVersionCode().catch(() => 0)
  if (webViewVersion < minWebViewVersion) return requestWebViewUpdate()
  openFirstInstallStep()
}

const openSignIn = () => {
  // Clear the account. The sign-in stores it again, with its new tokens.
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.startScreen = 'Compte_UserLogin'
  openScreen('Compte_UserLogin', { delayMs: 100 })
}

export const openLastScreenOrSignIn = () => {
  if (session.sessionToken === '') return openSignIn()
  const hasOpenedLastScreen = openScreenIfExists(persistent.startScreen)
  if (hasOpenedLastScreen) return
  persistent.startScreen = 'Home'
  openScreen('Home', { delayMs: 100 })
}

// Exported under the names that the platform's documentation uses.
export {
  checkAccountData as Function_TestlNFO_usercompte,
  checkInstallationData as Function_TestlNFO_Install,
  checkStartState as Chek_localStorage,
  checkUserData as Function_TestlNFO_user,
  openLastScreenOrSignIn as Chek_TokenData,
  startInstallation as function_webViewChecker_DeviceNotSupported,
}
