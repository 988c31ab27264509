// What the app does when all attempts of a request have failed.
import { onBackKeyDown3 as openShell } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { placements, screenContext } from './screenContext'

/** Runs when a request has failed for the last time, for example to open another screen. */
export type Fallback = () => unknown

// ---- The usual fallbacks ----

type ConnectionTest = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'

/**
 * Returns a fallback that tests the connection and shows the user what is wrong. Its code is only loaded then. If even
 * that fails, the screen reloads.
 */
const connectionTest = (name: ConnectionTest) => () =>
  import('./connectivity').then(tests => tests[name](screenContext.placement), reloadWithBackoff)

const testCountryServers = connectionTest('Function_TestConnexion_IX_Pays')
const testInstallServers = connectionTest('Function_TestConnexion_IX_General')

/**
 * Whether a request belongs to the installation, when the app may not know the servers of the user's country yet. The
 * help also uses the install servers, but after the installation. Its requests only check the app-wide token.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'appWide'

/** Returns what happens when a request has failed, unless its screen declares another fallback. */
export const usualFallback = ({ failsSilently, transport }: Verb): Fallback => {
  if (failsSilently) return () => {}
  return isInstallRequest(transport) ? testInstallServers : testCountryServers
}

// ---- After an unreadable response ----

const openUpdate = () => {
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: 100 })
}

/**
 * Finds out why the app can't read a response. If this release is the latest one, the connection must be broken, so
 * tests it. Otherwise, opens the screen where the user can update the app.
 */
const Function_DECRYPTED = () => {
  const isCurrentRelease = persistent.latestVersionId === Divor_CodInstallID
  return isCurrentRelease ? testCountryServers() : openUpdate()
}

/**
 * Returns what happens after a response that the app can't read, or undefined if the request should be repeated.
 * `installCode` is the release that the server expects, if the response names it.
 */
export const fallbackForUnreadable = (verb: Verb, installCode?: string) => {
  const { failsSilently, transport } = verb
  if (failsSilently || transport.passphrase === 'update') return usualFallback(verb)
  if (!isInstallRequest(transport)) return Function_DECRYPTED
  const isExpectedRelease = installCode === Divor_CodInstallID
  return isExpectedRelease ? undefined : openUpdate
}

// ---- Returning to a screen ----

/**
 * Opens the shell, which opens this screen again. If that has already happened, the shell opens its start screen
 * instead. Otherwise, a request that always fails would reopen the screen forever.
 */
export const openShellOnce = () => {
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/**
 * Reloads the screen. If the screen has taken the place of the shell, as the camera does, returns to the shell instead,
 * because the camera would take another photo.
 */
export const reloadScreenOrShell = () => {
  const hasReplacedShell = screenContext.placement === placements.whole && session.contentScreen !== ''
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/**
 * Opens the screen where the user can check whether a write was carried out, because there was no response. By default,
 * reloads the current screen.
 */
export const openScreenToCheck = (screenToCheck?: ScreenName) => {
  if (!screenToCheck) return reloadScreenOrShell()
  const isInShell = screenContext.placement === placements.framed
  openScreen(screenToCheck, { target: isInShell ? 'content' : 'here' })
}
