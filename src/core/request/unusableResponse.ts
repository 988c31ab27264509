// What the app does if a screen can't use the response to its request:
//
//   The app can't decrypt the response       the user has to update the app, or the app tests the connection
//   The screen doesn't accept the code       the app leaves the account, tells the user that they lack a right, or sends
//                                            the request again
//   All attempts have failed                 usually, the app tests the connection. The next screen says whether a change
//                                            has failed, or may have been saved. An order that may have been placed is
//                                            different: the screen opens where the user can check it
import { openShell } from '../back'
import { installCode } from '../constants'
import { openScreen, redirectDelayMs, reloadScreen, reloadWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import { notAllowedCode, writeFailedCode } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import type { Fallback, PendingRequest } from './requestOptions'
import { isOutsideShell, placements, screenContext } from './screenContext'
import { recordUnconfirmedChange } from './unconfirmedChanges'

/** The app sends the request again, if that does no harm. */
export interface Failure {
  status: 'failed'
  carriedOut: 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** The response's code, if the attempt failed because the screen doesn't accept this code. */
  unexpectedCode?: string
  /** What the app usually does if this was the last attempt. The screen's own `fallback` takes precedence. */
  fallbackAfterRetries?: Fallback
}

/** The app opens another screen or shows a message. The screen that has sent the request never gets a response. */
export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: 'yes' | 'no' | 'maybe'
  reason?: string
  /** `sendRequest` calls this. `mayBeSaved` is true if this attempt or an earlier one may have saved the change. */
  fallback: (mayBeSaved: boolean) => unknown
}

/**
 * Whether the user has to check a request if it's unclear whether the servers have processed it. True for an order, for
 * example, because it could be placed twice if the app simply sent it again.
 */
export const mustUserCheck = ({ retry }: Verb): boolean => retry === 'ifNotCarriedOut'

/**
 * Whether the servers may have carried out a request although they report an error. An order, for example, may have been
 * placed before the error occurred. Other requests count as not carried out, because the app can simply send them again.
 */
export const carriedOutDespiteError = (verb: Verb, code: string): 'maybe' | 'no' =>
  mustUserCheck(verb) && code !== writeFailedCode ? 'maybe' : 'no'

// ---- Testing the connection ----

// Both load the tests on demand, because they are seldom needed.
const testCountryServer = () =>
  import('./connectivity').then(tests => tests.testCountryServer(screenContext.placement), reloadWithBackoff)
const testInstallServer = () => import('./connectivity').then(tests => tests.testInstallServer(), reloadWithBackoff)

/** During an installation or update, the app may not know the servers of the user's country yet. */
const isInstallRequest = ({ transport }: Verb) => {
  // Requests for help also use the install servers, but are only sent after the installation.
  const isForHelp = transport.tokens === 'help'
  return transport.servers === 'install' && !isForHelp
}

const usualFallback = (verb: Verb): Fallback => {
  if (verb.failsSilently) return () => {}
  return isInstallRequest(verb) ? testInstallServer : testCountryServer
}

// ---- The app can't decrypt the response ----
// Usually, the servers already encrypt for a newer release, so the user has to update the app. If the response was only
// damaged, the app tests the connection, or sends the request again during the installation.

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

/** `serversInstallCode` is the install code of the servers' release. Only responses during the installation contain it. */
export const resultOfUnreadableResponse = (verb: Verb, serversInstallCode?: string): Failure | NeedsFallback => {
  const failure: Failure = { status: 'failed', carriedOut: 'maybe', reason: 'unreadable' }
  const needsFallback = (fallback: Fallback): NeedsFallback => ({ ...failure, status: 'needsFallback', fallback })
  // An order, for example, may have been placed. After this failure, the screen opens where the user can check it.
  if (mustUserCheck(verb)) return failure
  // The update screen sends requests itself, so it mustn't open again after them.
  if (verb.failsSilently || isAppUpdateRequest(verb)) return needsFallback(usualFallback(verb))
  if (!isInstallRequest(verb)) return needsFallback(updateOrTestConnection)
  // The response to an install request can say itself for which release it is encrypted.
  return serversInstallCode === installCode ? failure : needsFallback(openUpdateScreen)
}

// ---- The screen doesn't accept the code ----

/** The user stays signed in. */
const leaveAccount = async ({ writes }: Verb, mayBeSaved: boolean) => {
  await import('../account/signInState').then(state => state.leaveAccount(), reloadWithBackoff)
  // Store this message last, because leaving the account deletes earlier messages.
  if (writes && !mayBeSaved) persistent.flashMessage = 'failed'
}

const isMissingRight = ({ family, writes }: Verb, code: string) => {
  // Requests of the family `RD` contain no session. They may be sign-ins, and so may those of screens outside the shell.
  const isSignedIn = family !== 'RD' && screenContext.placement === placements.framed
  // After a sign-in, this code can also mean that the user is unknown.
  return code === notAllowedCode && (writes || isSignedIn)
}

const showMissingRights = (verb: Verb) =>
  import('./showMissingRights')
    .then(message => message.showMissingRights(verb))
    .catch(() => {
      // The user only learns the reason when they try again.
      if (verb.writes) persistent.flashMessage = 'failed'
      reloadWithBackoff()
    })

/** Opens the shell, which reopens the current screen. */
const reopenScreenWithShell = () => {
  // If the screen was already reopened, its request may fail every time. Let the shell open its start screen instead.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

export const resultOfUnexpectedCode = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  code: string,
): Failure | NeedsFallback => {
  const carriedOut = carriedOutDespiteError(verb, code)
  // With `writeFailedCode`, the same request may succeed a moment later, so stay in the account.
  if (options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode) {
    return {
      status: 'needsFallback',
      carriedOut,
      reason: code,
      fallback: mayBeSaved => leaveAccount(verb, mayBeSaved),
    }
  }
  if (isMissingRight(verb, code)) {
    // Without the right, the servers haven't saved anything, not even an order.
    return { status: 'needsFallback', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  const isForAppointmentService = verb.family === 'RDcom'
  const fallbackAfterRetries =
    options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
  return { status: 'failed', carriedOut, reason: `code ${code}`, unexpectedCode: code, fallbackAfterRetries }
}

// ---- It stays unclear whether a change was saved ----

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

/** The result if an attempt without a clear response may have saved the change. The next screen tells the user. */
export const unclearResult = (verb: Verb, fallback: NeedsFallback['fallback']): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: 'maybe',
  fallback: mayBeSaved => {
    // All other changes were already recorded when they were sent.
    if (verb.hasVisibleResult) recordUnconfirmedChange()
    return fallback(mayBeSaved)
  },
})

// ---- All attempts have failed ----

export const resultAfterLastFailure = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  lastFailure: Failure,
  mayBeCarriedOut: boolean,
): NeedsFallback => {
  const runFallback = options.fallback ?? lastFailure.fallbackAfterRetries ?? usualFallback(verb)
  if (verb.writes && mayBeCarriedOut) {
    return unclearResult(verb, () => {
      // The user could place an order twice, for example, so open the screen where they can check it first.
      if (mustUserCheck(verb)) openScreenToCheckChange(options.screenToCheck)
      else runFallback()
    })
  }
  const fallback = () => {
    if (verb.writes) {
      persistent.flashMessage = 'failed'
    } else {
      // If the screen no longer needs the data, the user needn't know about the failure.
      if (options.isStillWanted?.() === false) return
      // The fallback usually tests the connection, which takes a while.
      options.showBusy?.()
    }
    runFallback()
  }
  return { status: 'needsFallback', carriedOut: 'no', fallback }
}

// The name after `as` is the one in the platform's documentation.
export { updateOrTestConnection as Function_DECRYPTED }
