// Decides what happens after a response that the app can't decrypt. Usually, the servers already encrypt for a newer
// release, so the user has to update the app. If the response was only damaged, the app tests the connection, or sends the
// request again during the installation.
import { installCode } from '../constants'
import { openScreen, redirectDelayMs } from '../navigation'
import { persistent } from '../storage/stores'
import type { Verb } from '../wire/verb'
import type { Failure, Fallback, NeedsFallback } from './attemptResult'
import { mustUserCheck } from './retryRules'
import { isInstallRequest, testCountryServer, usualFallback } from './usualFallback'

/** The response to a request for the newest release has a passphrase of its own, so that older releases can read it. */
export const isAppUpdateRequest = ({ transport }: Verb): boolean => transport.passphrase === 'update'

const openUpdateScreen = () => {
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

/** `latestInstallCode` is the install code of the newest release that the app knows of. */
const updateOrTestConnection = () =>
  persistent.latestInstallCode === installCode ? testCountryServer() : openUpdateScreen()

const failure: Failure = { status: 'failed', carriedOut: 'maybe', reason: 'unreadable' }
const needsFallback = (fallback: Fallback): NeedsFallback => ({ ...failure, status: 'needsFallback', fallback })

/** `serversInstallCode` is the install code of the servers' release. Only responses during the installation contain it. */
export const resultOfUnreadableResponse = (verb: Verb, serversInstallCode?: string): Failure | NeedsFallback => {
  // An order, for example, may have been placed. After this failure, the screen opens where the user can check it.
  if (mustUserCheck(verb)) return failure
  // The update screen sends requests itself, so it mustn't open again after them.
  if (verb.failsSilently || isAppUpdateRequest(verb)) return needsFallback(usualFallback(verb))
  if (!isInstallRequest(verb)) return needsFallback(updateOrTestConnection)
  // The response to an install request can say itself for which release it is encrypted.
  return serversInstallCode === installCode ? failure : needsFallback(openUpdateScreen)
}

// The name after `as` is the one in the platform's documentation.
export { updateOrTestConnection as Function_DECRYPTED }
