// What the app does if a request gets no usable response.
import { onBackKeyDown3 as openShell } from '../back'
import { Divor_CodInstallID as installCode } from '../constants'
import { openScreen, redirectDelayMs, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { placements, screenContext } from './screenContext'

/** What the app does if it gets no usable response, for example open another screen or show a message. */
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
 * Whether a request belongs to an installation or update. These requests use the install servers, because the app may
 * not know the servers of the user's country yet. Requests for help also use the install servers, but are only sent
 * after the installation.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'help'

/** Returns the default fallback for a request whose attempts have all failed. Screens can set another one. */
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

/**
 * Opens the screen where the user can update the app. Stores its name, so that it opens again after the app restarts.
 */
const openUpdateScreen = () => {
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
 * Returns what the app does after an unreadable response during the installation, when it may not know the latest
 * release yet. If the servers use the app's own install code, the response was only damaged: returns undefined, so that
 * the request is sent again. Otherwise, the update screen opens.
 */
const fallbackWhileInstalling = (serversInstallCode?: string) =>
  serversInstallCode === installCode ? undefined : openUpdateScreen

/**
 * Whether the app may open the update screen after an unreadable response. False for requests that fail silently, and
 * for those that the update screen itself sends.
 */
const mayOpenUpdateScreen = (verb: Verb) => !verb.failsSilently && !isAppUpdateRequest(verb)

/**
 * Returns what the app does after a response that it can't decrypt. Usually, the servers already encrypt for a newer
 * release, so the user has to update the app. During the installation, may return undefined to send the request again.
 */
export const fallbackForUnreadableResponse = (verb: Verb, serversInstallCode?: string): Fallback | undefined => {
  if (!mayOpenUpdateScreen(verb)) return usualFallback(verb)
  return isInstallRequest(verb.transport) ? fallbackWhileInstalling(serversInstallCode) : updateOrTestConnection
}

// ---- Returning to a screen ----

/**
 * Opens the shell, which reopens the current screen. If the screen was already reopened before, the shell shows its
 * start screen instead, because the request might fail every time.
 */
export const reopenScreenWithShell = (): void => {
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/**
 * Whether the current screen has replaced the shell, as the camera does. If so, the shell's last screen is still
 * stored.
 */
const hasReplacedShell = () => screenContext.placement === placements.whole && session.contentScreen !== ''

/**
 * Reloads the screen. If the screen has replaced the shell, opens the shell instead, because reloading the camera, for
 * example, would take another photo.
 */
export const reloadScreenOrReturnToShell = (): void => {
  if (hasReplacedShell()) openShell()
  else reloadScreen()
}

/**
 * Opens the screen where the user can check whether a change was saved. If there is no such screen, reloads the current
 * one, or returns to the shell if the current screen has replaced it, as the camera does.
 */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  const isInContentFrame = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInContentFrame ? 'content' : 'here' })
  else reloadScreenOrReturnToShell()
}

// The name after `as` is the one in the platform's documentation.
export { updateOrTestConnection as Function_DECRYPTED }
