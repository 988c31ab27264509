// What the app does when all attempts of a request have failed.
import { onBackKeyDown3 } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { screenContext } from './screenContext'

const openUpdate = () => {
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: 100 })
}

/**
 * Whether a request belongs to the installation, when there may be no country servers yet. Help uses install servers
 * too, but later.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'appWide'

/** Runs after the last failed attempt. */
export type Fallback = () => unknown

type ConnectionTest = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'
/** Returns a fallback that tests the connection. The code for the tests is loaded only when requests keep failing. */
const runTest = (name: ConnectionTest) => () =>
  import('./connectivity').then(tests => tests[name](screenContext.mode), reloadWithBackoff)
const testCountryServers = runTest('Function_TestConnexion_IX_Pays')
const testInstallServers = runTest('Function_TestConnexion_IX_General')

/** Opens the shell, which reopens this screen, or the start screen if that has already happened, to avoid a loop. */
export const openShellOnce = () => {
  if (screenContext.reopened) session.contentScreen = ''
  onBackKeyDown3()
}

/** The fallback when neither the screen nor the reply calls for another one. */
export const usualFallback = ({ silent, transport }: Verb): Fallback => {
  if (silent) return () => {}
  return isInstallRequest(transport) ? testInstallServers : testCountryServers
}

/** An unreadable response means a broken connection if this release is current; otherwise the app is outdated. */
const Function_DECRYPTED = () =>
  persistent.latestVersionId === Divor_CodInstallID ? testCountryServers() : openUpdate()

/** Returns the fallback for an unreadable response, or undefined if the request should be repeated. */
export const fallbackForUnreadable = (verb: Verb, installCode?: string) => {
  const { silent, transport } = verb
  if (silent || transport.passphrase === 'update') return usualFallback(verb)
  if (!isInstallRequest(transport)) return Function_DECRYPTED
  return installCode === Divor_CodInstallID ? undefined : openUpdate
}

/** Reloads the screen. From a screen like the camera, which would take another photo, returns to the shell instead. */
export const reloadScreenOrShell = () =>
  screenContext.mode === 'n' && session.contentScreen ? onBackKeyDown3() : reloadScreen()

/** Opens the screen where the user can check whether an unanswered write was done; by default the current one. */
export const openScreenToCheck = (screenToCheck?: ScreenName) =>
  screenToCheck
    ? openScreen(screenToCheck, { target: screenContext.mode === 'y' ? 'content' : 'here' })
    : reloadScreenOrShell()
