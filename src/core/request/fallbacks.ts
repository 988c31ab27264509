// What the app does if a request gets no usable response.
import { openShell } from '../back'
import { installCode } from '../constants'
import { openScreen, redirectDelayMs, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { isOutsideShell, placements, screenContext } from './screenContext'

/** What the app does if it gets no usable response, for example open another screen or show a message. */
export type Fallback = () => unknown

// ---- After the last failed attempt ----

type ConnectionTest = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'

/** Returns a function that tests the connection, and shows the user what is wrong. */
const connectionTest = (name: ConnectionTest) => () =>
  // Load the code of the test only when it is needed. If it can't be loaded, reload the screen.
  import('./connectivity').then(tests => tests[name](screenContext.placement), reloadWithBackoff)

const testCountryServers = connectionTest('Function_TestConnexion_IX_Pays')
const testInstallServers = connectionTest('Function_TestConnexion_IX_General')

/**
 * Whether a request belongs to an installation or update. The app may not know the servers of the user's country yet, so
 * it uses the install servers. Requests for help also use them, but are only sent after the installation.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'help'

/**
 * Returns what the app does by default when all attempts to send a request have failed. It tests the connection, or does
 * nothing if the user isn't waiting for the response.
 */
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
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

/**
 * Called when the app can't decrypt a response. If there is a newer release, opens the screen where the user can update
 * the app. Otherwise, tests the connection, which must be the cause.
 */
const updateOrTestConnection = () => {
  const isLatestRelease = persistent.latestInstallCode === installCode
  return isLatestRelease ? testCountryServers() : openUpdateScreen()
}

/**
 * Returns what the app does after an unreadable response during the installation: open the update screen, or send the
 * request again (undefined).
 */
const fallbackWhileInstalling = (serversInstallCode?: string) =>
  // If the servers have the same install code as the app, the app is up to date, and the response was only damaged.
  serversInstallCode === installCode ? undefined : openUpdateScreen

/**
 * Whether the app may open the update screen after an unreadable response. False for requests that fail silently, and
 * for those that the update screen itself sends.
 */
const mayOpenUpdateScreen = (verb: Verb) => !verb.failsSilently && !isAppUpdateRequest(verb)

/**
 * Returns what the app does after a response that it can't decrypt, or undefined to send the request again. Usually, the
 * servers already encrypt for a newer release, so the user has to update the app.
 */
export const fallbackForUnreadableResponse = (verb: Verb, serversInstallCode?: string): Fallback | undefined => {
  if (!mayOpenUpdateScreen(verb)) return usualFallback(verb)
  return isInstallRequest(verb.transport) ? fallbackWhileInstalling(serversInstallCode) : updateOrTestConnection
}

// ---- Returning to a screen ----

/** Opens the shell, which reopens the current screen. */
export const reopenScreenWithShell = (): void => {
  // If the screen was already reopened, its request may fail every time, so let the shell open its start screen instead.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/**
 * Whether the current screen has replaced the shell, as the camera does. The name of the screen that the shell last
 * displayed is then still stored.
 */
const hasReplacedShell = () => isOutsideShell(screenContext.placement) && session.contentScreen !== ''

/** Reloads the current screen, or opens the shell if this screen has replaced it. */
export const reloadScreenOrReturnToShell = (): void => {
  // Reloading the camera, for example, would take another photo.
  if (hasReplacedShell()) openShell()
  else reloadScreen()
}

/** Opens the screen where the user can check whether a change was saved. By default, this is the current screen. */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  const isInContentFrame = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInContentFrame ? 'content' : 'here' })
  // If the current screen has replaced the shell, as the camera does, this returns to the shell.
  else reloadScreenOrReturnToShell()
}

// The name after `as` is the one in the platform's documentation.
export { updateOrTestConnection as Function_DECRYPTED }
