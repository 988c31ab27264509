// The first screen when the app starts. It is empty, and opens the right screen for the stored data.
import { forgetCurrentAccount, logOutUser } from '../core/account/signInState'
import { logSection, writeLog } from '../core/console'
import { accountKeys, installationKeys, minWebViewVersion, userKeys } from '../core/constants'
import { exitApp } from '../core/device/app'
import { deviceField, deviceInfo } from '../core/device/info'
import { onNotificationTap } from '../core/device/notifications'
import { openWebViewStorePage, webViewVersionCode } from '../core/device/webView'
import { loadOrReloadScreen, openScreen, openScreenIfExists, waitUntilScreenCloses } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { installState, type PersistentKey } from '../core/storage/keys'
import { clearInstallation, clearTheme } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'

// ---- Which data is stored on the phone ----

/** The states of the stored data, with the platform's letters for them, which appear in the log. */
export const startState = {
  notInstalled: 'A',
  installationUnfinished: 'B',
  ready: 'C',
  accountDataMissing: 'D',
  installationOutdated: 'K',
  userDataMissing: 'Z',
} as const

type StartState = (typeof startState)[keyof typeof startState]

const areStored = (keys: readonly PersistentKey[]) => keys.every(key => persistent[key])

const findStartState = (isFirstCheck: boolean): StartState => {
  // The update screen stores "y" (true) if the new version can't use the data. The platform also allows "n" (false): it can.
  if (persistent.wipeOnStart !== undefined) return persistent.wipeOnStart ? startState.notInstalled : startState.ready
  if (persistent.installState === installState.begun) return startState.installationUnfinished
  // Data that all users share has changed, so the installation has to be repeated.
  if (persistent.installState === installState.outdated) return startState.installationOutdated
  if (persistent.installState !== installState.finished) return startState.notInstalled
  // Only the first check after the app was opened, or after the installation was cleared, looks for missing data.
  if (!isFirstCheck) return startState.ready
  if (!areStored(installationKeys)) return startState.notInstalled
  if (!areStored(userKeys)) return startState.userDataMissing
  if (!areStored(accountKeys)) return startState.accountDataMissing
  return startState.ready
}

export const checkStartState = () => {
  const state = findStartState(!session.isInstallationChecked)
  // If the update screen has decided, nothing was checked.
  if (persistent.wipeOnStart === undefined) session.isInstallationChecked = true
  writeLog(logSection.installation, `Chek_localStorage : ${persistent.installState || 'vide'} : ${state}`)
  return state
}

// ---- Which screen opens ----

/** These lines aren't in `installSteps.ts`, with the other steps, so that the app starts with less script. */
const openFirstInstallStep = () => {
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze', { delayMs: 100 })
}

const requestWebViewUpdate = async () => {
  const hasOpenedStore = await openWebViewStorePage()
  if (hasOpenedStore) return openScreen('PageEvents_webViewChecker')
  alert('Error : Google Play')
  setTimeout(exitApp, 1000)
}

const startInstallation = async () => {
  const platform = deviceInfo(deviceField.platform)
  if (platform === 'iOS') return openFirstInstallStep()
  if (platform !== 'Android') return openScreen('PageEvents_DeviceNotSupported')

  const webViewVersion = await webViewVersionCode().catch(() => 0)
  if (webViewVersion < minWebViewVersion) return requestWebViewUpdate()
  openFirstInstallStep()
}

const openSignIn = () => {
  forgetCurrentAccount()
  // The sign-in stores new tokens.
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  openScreen('Compte_UserLogin', { delayMs: 100 })
}

export const openLastScreenOrSignIn = () => {
  if (session.sessionToken === '') return openSignIn()
  if (openScreenIfExists(persistent.startScreen)) return
  persistent.startScreen = 'Home'
  openScreen('Home', { delayMs: 100 })
}

/** Calls `openOther` if the current step of the installation is unknown. */
const resumeInstallationOr = (openOther: () => void) => {
  if (!openScreenIfExists(persistent.installScreen)) openOther()
}

const openScreenFor: Record<StartState, () => void> = {
  [startState.notInstalled]: () => {
    clearInstallation()
    clearTheme()
    void startInstallation()
  },
  [startState.installationUnfinished]: () =>
    resumeInstallationOr(() => {
      clearInstallation()
      openFirstInstallStep()
    }),
  // Keeps all data, so that the user doesn't have to repeat all steps.
  [startState.installationOutdated]: () => resumeInstallationOr(openFirstInstallStep),
  [startState.userDataMissing]: () => resumeInstallationOr(logOutUser),
  [startState.accountDataMissing]: () => resumeInstallationOr(openLastScreenOrSignIn),
  [startState.ready]: openLastScreenOrSignIn,
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  textTables: 'none',
  // This screen also works without a network. The next screen handles a lost connection.
  onOffline: () => {},
  isHiddenUntilLoaded: true,
  view: () => '',
  load: async () => {
    // If the user has started the app by tapping a notification, the shell opens the notification later.
    const listening = onNotificationTap((target, action) => {
      session.pendingNotification = `${target}<@>${action}`
    })
    // In browsers, a script loads for this.
    await loadOrReloadScreen(listening)
    openScreenFor[checkStartState()]()
    return waitUntilScreenCloses()
  },
})

/** Returns one of the strings that the platform's documentation defines. */
const checkOf = (keys: readonly PersistentKey[]) => () => (areStored(keys) ? 'ON' : 'VIDE')
export const Function_TestlNFO_Install = checkOf(installationKeys)
export const Function_TestlNFO_user = checkOf(userKeys)
export const Function_TestlNFO_usercompte = checkOf(accountKeys)

// Exported under the names that the platform's documentation uses.
export {
  checkStartState as Chek_localStorage,
  openLastScreenOrSignIn as Chek_TokenData,
  startInstallation as function_webViewChecker_DeviceNotSupported,
}
