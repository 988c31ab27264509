// The first screen when the app starts. It is empty, and opens the right screen for the stored data.
import { logSection } from '../core/console'
import { minWebViewVersion } from '../core/constants'
import { exitApp } from '../core/device/app'
import { deviceField, deviceInfo } from '../core/device/info'
import { onNotificationTap } from '../core/device/notifications'
import { openWebViewStorePage, webViewVersionCode } from '../core/device/webView'
import { openScreen, openScreenIfExists, waitUntilScreenCloses } from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { defineScreen } from '../core/screen'
import { clearInstallation, clearInstallSteps, clearTheme } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { checkOldDataAfterUpdate } from './newVersion'
import { checkStartState, startState } from './startState'

/** Opens the screen where the user selects a language and a country. */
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

const installFromScratch = () => {
  clearInstallation()
  clearInstallSteps()
  clearTheme()
  return startInstallation()
}

const openNextScreen = () => {
  const state = checkStartState()
  if (state === startState.notInstalled) return installFromScratch()
  if (state === startState.ready) {
    // `installScreen` may still name the update screen. Clear it, so that the user can keep using this version until the
    // servers refuse it.
    persistent.installScreen = ''
    return openLastScreenOrSignIn()
  }

  const hasResumedInstallation = openScreenIfExists(persistent.installScreen)
  if (hasResumedInstallation) return
  switch (state) {
    case startState.installationUnfinished:
      // The current step is unknown, so begin again, but keep the theme.
      clearInstallation()
      clearInstallSteps()
      return openFirstInstallStep()
    case startState.installationOutdated:
      // Keep the data, so that the user doesn't have to repeat all steps.
      return openFirstInstallStep()
    case startState.userDataMissing:
      return logOutUser()
    case startState.accountDataMissing:
      return openLastScreenOrSignIn()
  }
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
    await onNotificationTap((target, action) => {
      session.pendingNotification = `${target}<@>${action}`
    })
    await checkOldDataAfterUpdate()
    openNextScreen()
    return waitUntilScreenCloses()
  },
})

// Exported under the names that the platform's documentation uses.
export { openLastScreenOrSignIn as Chek_TokenData, startInstallation as function_webViewChecker_DeviceNotSupported }
