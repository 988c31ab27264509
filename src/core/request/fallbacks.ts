// What the app does if a request gets no usable response.
import { onBackKeyDown3 as openShell } from '../back'
import { Divor_CodInstallID as installCode } from '../constants'
import { openScreen, redirectDelayMs, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { placements, screenContext } from './screenContext'

/** What the app does instead of using a response, for example open another screen or show a message. */
export type Fallback = () => unknown

// ---- After the last failed attempt ----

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

/** Returns what the app does when all attempts of a request have failed, unless the screen says otherwise. */
export const usualFallback = ({ failsSilently, transport }: Verb): Fallback => {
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
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

/**
 * Called when the app can't decrypt a response. Opens the screen where the user can update the app, if there is a newer
 * release. Otherwise, the connection must be the cause, so tests it.
 */
const updateOrTestConnection = () => {
  const isLatestRelease = persistent.latestInstallCode === installCode
  return isLatestRelease ? testCountryServers() : openUpdateScreen()
}

/**
 * Returns what the app does after a response that it can't decrypt, or undefined if it should send the request again.
 * `serversInstallCode` is the code with which the servers have encrypted the response, if they say so.
 */
export const fallbackForUnreadableResponse = (verb: Verb, serversInstallCode?: string): Fallback | undefined => {
  // The update screen mustn't interrupt a user who isn't waiting for the response, or who has already opened it.
  if (verb.failsSilently || isAppUpdateRequest(verb)) return usualFallback(verb)
  if (!isInstallRequest(verb.transport)) return updateOrTestConnection
  // If the servers have used the app's own code, the response was only damaged on its way.
  return serversInstallCode === installCode ? undefined : openUpdateScreen
}

// ---- Returning to a screen ----

/**
 * Opens the shell, which then opens the current screen again. If the screen has been reopened before, the shell opens
 * its start screen instead. Otherwise, a request that always fails would reopen this screen forever.
 */
export const reopenScreenWithShell = (): void => {
  // `contentScreen` is the screen that the shell opens. By default, that's its start screen.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/** Whether the current screen has replaced the shell, as the camera does. */
const hasReplacedShell = () => {
  const isOutsideShell = screenContext.placement === placements.whole
  // The last screen in the shell is stored. Without one, the user hasn't come from the shell.
  return isOutsideShell && session.contentScreen !== ''
}

/** Reloads the screen, or returns to the shell if the screen has replaced it. The camera would take another photo. */
export const reloadScreenOrReturnToShell = (): void => {
  if (hasReplacedShell()) openShell()
  else reloadScreen()
}

/**
 * Opens the screen where the user can check whether a change was saved. Without such a screen, reloads the current one,
 * which then shows what was saved.
 */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  // In the shell, the screen opens below the header. Elsewhere, it replaces the current screen.
  const isInShell = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInShell ? 'content' : 'here' })
  else reloadScreenOrReturnToShell()
}

// The names in the platform's documents.
export { updateOrTestConnection as Function_DECRYPTED }
