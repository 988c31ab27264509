// What the app does if a request gets no usable response, for example open another screen or show a message.
import { openShell } from '../back'
import { installCode } from '../constants'
import { openScreen, redirectDelayMs, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport } from '../wire/transport'
import type { Verb } from '../wire/verb'
import { runWithLogoutFunctions } from './changeTokens'
import { mustUserCheck } from './retryRules'
import { isOutsideShell, placements, screenContext } from './screenContext'

export type Fallback = () => unknown

// Both load the tests on demand, because they are seldom needed.
const testCountryServer = () =>
  import('./connectivity').then(tests => tests.testCountryServer(screenContext.placement), reloadWithBackoff)
const testInstallServer = () => import('./connectivity').then(tests => tests.testInstallServer(), reloadWithBackoff)

/**
 * Whether a request belongs to an installation or update, so that the app may not know the servers of the user's
 * country yet. Requests for help also use the install servers, but are only sent after the installation.
 */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'help'

/** Returns what the app does by default when all attempts to send a request have failed. */
export const usualFallback = ({ failsSilently, transport }: Verb): Fallback => {
  if (failsSilently) return () => {}
  return isInstallRequest(transport) ? testInstallServer : testCountryServer
}

/**
 * Whether a request asks for the newest release of the app. Its response has a passphrase of its own, so that older
 * releases can read it too.
 */
export const isAppUpdateRequest = ({ transport }: Verb): boolean => transport.passphrase === 'update'

const openUpdateScreen = () => {
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

/** Finds out why the app can't decrypt a response: either there is a newer release, or the connection is faulty. */
const updateOrTestConnection = () =>
  persistent.latestInstallCode === installCode ? testCountryServer() : openUpdateScreen()

/**
 * Returns what the app does after a response that it can't decrypt, or undefined if this counts as a failed attempt.
 * Usually, the servers already encrypt for a newer release, so the user has to update the app.
 */
export const fallbackForUnreadableResponse = (verb: Verb, serversInstallCode?: string): Fallback | undefined => {
  // An order, for example, isn't sent again then. The screen opens where the user can check it.
  if (mustUserCheck(verb)) return undefined
  // The update screen sends requests itself, so it mustn't open again after them.
  if (verb.failsSilently || isAppUpdateRequest(verb)) return usualFallback(verb)
  if (!isInstallRequest(verb.transport)) return updateOrTestConnection
  // If the servers have the same install code as the app, the app is up to date, and the response was only damaged.
  return serversInstallCode === installCode ? undefined : openUpdateScreen
}

/**
 * Leaves the account without signing the user out. The next screen says that a change has failed, unless an attempt may
 * have saved it.
 */
export const leaveAccount = async ({ writes }: Verb, mayBeSaved: boolean): Promise<void> => {
  await runWithLogoutFunctions(logouts => logouts.leaveAccount())
  // Store this message last, because leaving the account deletes earlier messages.
  if (writes && !mayBeSaved) persistent.flashMessage = 'failed'
}

export const showMissingRights = (verb: Verb): Promise<void> =>
  import('./showMissingRights')
    .then(message => message.showMissingRights(verb))
    .catch(() => {
      // The user only learns the reason when they try again.
      if (verb.writes) persistent.flashMessage = 'failed'
      reloadWithBackoff()
    })

/** Opens the shell, which reopens the current screen. */
export const reopenScreenWithShell = (): void => {
  // If the screen was already reopened, its request may fail every time. Let the shell open its start screen instead.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/** Reloads the current screen, or opens the shell if this screen has replaced it, as the camera does. */
export const reloadScreenOrReturnToShell = (): void => {
  // The name of the screen that the shell last displayed is still stored.
  const hasReplacedShell = isOutsideShell(screenContext.placement) && session.contentScreen !== ''
  // Reloading the camera, for example, would take another photo.
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/** Opens the screen where the user can check whether a change was saved. By default, this is the current screen. */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  const isInContentFrame = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInContentFrame ? 'content' : 'here' })
  else reloadScreenOrReturnToShell()
}

// The name after `as` is the one in the platform's documentation.
export { updateOrTestConnection as Function_DECRYPTED }
