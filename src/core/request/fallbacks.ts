// What the app does when all attempts of a request have failed.
import { onBackKeyDown3 as openShell } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { placements, screenContext } from './screenContext'

/** Runs after the last failed attempt. */
export type Fallback = () => unknown

// ---- The usual fallbacks ----

type ConnectionTest = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'

/** Returns a fallback that tests the connection. The code for the tests is loaded only when requests keep failing. */
const connectionTest = (name: ConnectionTest) => () =>
  import('./connectivity').then(tests => tests[name](screenContext.placement), reloadWithBackoff)

const testCountryServers = connectionTest('Function_TestConnexion_IX_Pays')
const testInstallServers = connectionTest('Function_TestConnexion_IX_General')

/**
 * Whether a request belongs to the installation, when there may be no country servers yet. Help uses install servers
 * too, but later.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'appWide'

/** Returns the fallback for requests that declare no other one. */
export const usualFallback = ({ failsSilently, transport }: Verb): Fallback => {
  if (failsSilently) return () => {}
  return isInstallRequest(transport) ? testInstallServers : testCountryServers
}

// ---- After an unreadable response ----

const openUpdate = () => {
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: 100 })
}

/** An unreadable response means a broken connection if this release is current; otherwise the app is outdated. */
const Function_DECRYPTED = () => {
  const isCurrentRelease = persistent.latestVersionId === Divor_CodInstallID
  return isCurrentRelease ? testCountryServers() : openUpdate()
}

/** Returns the fallback for an unreadable response, or undefined if the request should be repeated. */
export const fallbackForUnreadable = (verb: Verb, installCode?: string) => {
  const { failsSilently, transport } = verb
  if (failsSilently || transport.passphrase === 'update') return usualFallback(verb)
  if (!isInstallRequest(transport)) return Function_DECRYPTED
  return installCode === Divor_CodInstallID ? undefined : openUpdate
}

// ---- Returning to a screen ----

/** Opens the shell, which reopens this screen, or the start screen if that has already happened, to avoid a loop. */
export const openShellOnce = () => {
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/** Reloads the screen. From a screen like the camera, which would take another photo, returns to the shell instead. */
export const reloadScreenOrShell = () => {
  const hasReplacedShell = screenContext.placement === placements.whole && session.contentScreen !== ''
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/** Opens the screen where the user can check whether an unanswered write was done; by default the current one. */
export const openScreenToCheck = (screenToCheck?: ScreenName) => {
  if (!screenToCheck) return reloadScreenOrShell()
  const isInShell = screenContext.placement === placements.framed
  openScreen(screenToCheck, { target: isInShell ? 'content' : 'here' })
}
