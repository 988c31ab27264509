// What the phone holds when the app starts, and where the start leads.

import { Function_console } from '../core/console'
import {
  LS_arry_Install,
  LS_arry_user,
  LS_arry_usercompte,
  versionCode_webViewChecker_Android,
} from '../core/constants'
import { exitApp } from '../core/device/app'
import { function_deviceinfox } from '../core/device/info'
import { openWebViewStorePage, webViewVersionCode } from '../core/device/webView'
import { openNamed, openScreen } from '../core/navigation'
import { installState, type PersistentKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'

/** "A" new, "B" being installed, "K" to be installed again, "Z" without a device user, "D" without an account, "C" ready. */
export type StartState = 'A' | 'B' | 'C' | 'D' | 'K' | 'Z'

const complete = (keys: readonly PersistentKey[]) => () => (keys.every(key => persistent[key]) ? 'ON' : 'VIDE')
const Function_TestlNFO_Install = complete(LS_arry_Install)
const Function_TestlNFO_user = complete(LS_arry_user)
const Function_TestlNFO_usercompte = complete(LS_arry_usercompte)

const states: Record<string, StartState | undefined> = {
  [installState.finished]: 'C',
  [installState.begun]: 'B',
  [installState.outdated]: 'K',
}

const judge = (): StartState => {
  const wipe = persistent.wipeOnStart
  if (wipe) return wipe === 'y' ? 'A' : 'C'
  const first = !session.isInstallationChecked
  session.isInstallationChecked = 'ON'
  const state = persistent.installState
  const verdict = (Object.hasOwn(states, state) && states[state]) || 'A'
  // Only the first start of a run looks whether everything that belongs to an installation is still there.
  if (verdict !== 'C' || !first) return verdict
  if (Function_TestlNFO_Install() === 'VIDE') return 'A'
  if (Function_TestlNFO_user() === 'VIDE') return 'Z'
  return Function_TestlNFO_usercompte() === 'VIDE' ? 'D' : 'C'
}

export const Chek_localStorage = () => {
  const verdict = judge()
  Function_console(1, `Chek_localStorage : ${persistent.installState || 'vide'} : ${verdict}`)
  return verdict
}

export const openFirstInstallScreen = () => {
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze', { after: 100 })
}

/** Lets a new installation start where the phone can show the app's pages. */
export const function_webViewChecker_DeviceNotSupported = async () => {
  const platform = function_deviceinfox(0)
  if (platform === 'iOS') return openFirstInstallScreen()
  if (platform !== 'Android') return openScreen('PageEvents_DeviceNotSupported')
  const version = await webViewVersionCode().catch(() => 0)
  if (version >= versionCode_webViewChecker_Android) return openFirstInstallScreen()
  if (await openWebViewStorePage()) return openScreen('PageEvents_webViewChecker')
  alert('Error : Google Play')
  setTimeout(exitApp, 1000)
}

/** The last step of a start: without a session the person signs in to the account again. */
export const Chek_TokenData = () => {
  if (!session.sessionToken) {
    persistent.accountAccess = ''
    persistent.accountChangeToken = ''
    persistent.linkChangeToken = ''
    persistent.startScreen = 'Compte_UserLogin'
    return openScreen('Compte_UserLogin', { after: 100 })
  }
  if (persistent.startScreen && openNamed(persistent.startScreen)) return
  persistent.startScreen = 'Home'
  openScreen('Home', { after: 100 })
}
