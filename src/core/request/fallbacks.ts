// What the app does when all attempts of a request have failed.
import { onBackKeyDown3 as openShell } from '../back'
import { Divor_CodInstallID as installCode } from '../constants'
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
 * Returns a fallback that tests the connection and shows the user what is wrong. The code of the test is only loaded
 * when it is needed. If it can't be loaded, the screen reloads.
 */
const connectionTest = (name: ConnectionTest) => () =>
  import('./connectivity').then(tests => tests[name](screenContext.placement), reloadWithBackoff)

const testCountryServers = connectionTest('Function_TestConnexion_IX_Pays')
const testInstallServers = connectionTest('Function_TestConnexion_IX_General')

/**
 * Whether a request is part of an installation or update. The app may not know the servers of the user's country yet.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => {
  // The help also uses the install servers, but after the installation. Only its requests check just this token.
  const isFromHelp = tokens === 'appWide'
  return servers === 'install' && !isFromHelp
}

/**
 * Returns the function that runs when all attempts of a request have failed, unless the screen declares another one.
 */
export const actionAfterFailedRequest = ({ failsSilently, transport }: Verb): Fallback => {
  if (failsSilently) return () => {}
  return isInstallRequest(transport) ? testInstallServers : testCountryServers
}

// ---- After an unreadable response ----

/**
 * Whether a request asks for the newest release of the app. Its response has a passphrase of its own, so that older
 * releases can read it too.
 */
export const isAppUpdateRequest = ({ transport }: Verb): boolean => transport.passphrase === 'update'

/** Opens the screen where the user can update the app. */
const openUpdateScreen = () => {
  // Stored, so that the app opens this screen again after a restart.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: 100 })
}

/**
 * Called when the app can't decrypt a response. Opens the screen where the user can update the app, if there is a newer
 * release. Otherwise, the connection must be the cause, so tests it.
 */
const updateOrTestConnection = () => {
  const isLatestRelease = persistent.latestVersionId === installCode
  return isLatestRelease ? testCountryServers() : openUpdateScreen()
}

/**
 * Returns the function that runs after a response that the app can't decrypt. The usual cause is that the servers
 * already encrypt for a newer release, so the user has to update the app. Returns undefined if the request should be
 * repeated instead. `expectedVersionId` is the release for which the servers have encrypted the response, if known.
 */
export const actionAfterUnreadableResponse = (verb: Verb, expectedVersionId?: string): Fallback | undefined => {
  // The update screen mustn't interrupt a user who isn't waiting for the response. And it wouldn't help if it has sent
  // the request itself.
  if (verb.failsSilently || isAppUpdateRequest(verb)) return actionAfterFailedRequest(verb)
  if (!isInstallRequest(verb.transport)) return updateOrTestConnection
  // During an installation, a response can name the release for which it is encrypted. If that is this one, the
  // response was damaged on its way.
  const isForThisRelease = expectedVersionId === installCode
  return isForThisRelease ? undefined : openUpdateScreen
}

// ---- Returning to a screen ----

/**
 * Opens the shell, which opens this screen again. If that has already happened, the shell opens its start screen
 * instead, because a request that always fails would otherwise reopen this screen forever.
 */
export const reloadAppAndScreen = (): void => {
  // Without a stored screen, the shell opens its start screen.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/**
 * Reloads the screen, or returns to the shell if the screen has replaced it. The camera, for example, replaces the
 * shell, and would take another photo if it was reloaded.
 */
export const reloadOrCloseScreen = (): void => {
  const isOutsideShell = screenContext.placement === placements.whole
  // `contentScreen` is the last screen in the shell. If none is stored, the user hasn't come from the shell.
  const hasReplacedShell = isOutsideShell && session.contentScreen !== ''
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/**
 * Called when it is unclear whether a write was carried out. Opens the screen where the user can check that. If the
 * write has no such screen, reloads the current one.
 */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  // In the shell, the screen opens below the header. Elsewhere, it replaces the current screen.
  const isInShell = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInShell ? 'content' : 'here' })
  else reloadOrCloseScreen()
}

// The names in the platform's documents.
export { updateOrTestConnection as Function_DECRYPTED }
