// Sends requests. This file follows a request from the call to the response or, without a usable one, to the next screen.
//
// The user may leave the screen at any time, so what the next screen has to say about a change is stored:
//
//   until it is sent            that nothing was changed. Also after an attempt that has certainly failed
//   when it is sent             that the user has to check it, and that the typed text was sent
//   after a clear response      nothing. If the change was saved, the typed text is deleted, too
//   without a clear response    the same as when it was sent
//
// `unconfirmedChanges.ts` continues there. Orders and photos store more: see `userStorage.sentOrder` and
// `userStorage.pendingPhoto`.
import { openShell } from '../back'
import { writeLog } from '../console'
import { installCode, installServers } from '../constants'
import { isAnotherScreenOpening, reloadWithBackoff, waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import { type Fields, outcomes, type ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, decodeResponse, encodeRequestValues } from '../wire/verbEncoding'
import { handleTokenChange } from './changeTokens'
import { type Answer, changeOutcome, checkResponse, type Failure, type RequestResult } from './checkResponse'
import { resolveIfUserStays, screenContext } from './screenContext'
import { currentCountryServerUrls, sendAndRepeatIfSlow, sendToRandomServer, slowResponseMs } from './servers'
import {
  hasFailureMessage,
  openScreenToCheckChange,
  recordUnconfirmedChange,
  storeFailureMessage,
} from './unconfirmedChanges'
import { type FormControl, markInput, markInputAsSaved, recordInputToSave } from './unsavedInput'

/**
 * Sends a request, and returns the response. Callers needn't handle errors: without a usable response, the app opens
 * another screen or shows a message, for example, and the returned promise never resolves.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  const request = { verb, getValues, options }
  // If the tapped button shows whether the change was saved, the next screen only says so if the servers don't confirm it.
  const change = verb.writes && !verb.hasVisibleResult ? trackChange(request) : undefined
  const result = await sendWithRetries(request, change)
  change?.settle(result.carriedOut)
  if (result.status === 'answered') return result.response
  await continueWithoutResponse(request, result)
  return waitUntilScreenCloses()
}

/** Stores what the next screen says about the change if the user leaves now. */
const trackChange = <V extends Verb>({ verb, options }: PendingRequest<V>) => {
  const { screenToCheck, savedFields } = options
  const input = recordInputToSave(savedFields)
  // The change may affect these lists, even if the response never arrives.
  if (!verb.keepsCachedLists) clearListCache()
  /** Removes what is stored at the moment. */
  let removeMessage = () => {}
  return {
    markAsUnsaved: () => {
      removeMessage()
      removeMessage = storeFailureMessage(screenToCheck ?? screenContext.retryScreen)
    },
    markAsSent: () => {
      removeMessage()
      const removeNotice = recordUnconfirmedChange(screenToCheck)
      markInput('sent', input)
      removeMessage = () => {
        removeNotice()
        markInput('notSaved', input)
      }
    },
    settle: (carriedOut: RequestResult<unknown>['carriedOut']) => {
      // The next screen then says that the change may not be saved, and the typed text stays marked as sent.
      if (carriedOut === 'unconfirmed') return
      removeMessage()
      if (carriedOut === 'yes') markInputAsSaved(input)
    },
  }
}

/** Sends a request, and repeats it after each failure, as long as another attempt is allowed. */
const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  change?: ReturnType<typeof trackChange>,
): Promise<RequestResult<ResponseOf<V>>> => {
  const { verb, getValues, options } = request
  const failures: FailedAttempt[] = []
  while (true) {
    if (isAnotherScreenOpening() || options.isStillWanted?.() === false) return waitUntilScreenCloses()
    options.showBusy?.()
    if (failures.length === 0) change?.markAsUnsaved()
    if (screenContext.waitForNetwork) await screenContext.waitForNetwork()
    const mayBeSaved = failures.some(isUnconfirmed)
    // Get the values again for each attempt: they may have changed, or the last attempt may have saved them. Forms fetch the
    // stored values first. If that fails, it opens another screen, and this request ends here.
    const values = await resolveIfUserStays(getValues(mayBeSaved))
    if (values === 'alreadySaved') return alreadySavedResult(request)
    if (!mayBeSaved) change?.markAsSent()
    const result = await makeAttempt(request, values, failures)
    if (result.status === 'failed' && !result.obstacle) {
      failures.push(result)
      // After an attempt that may have saved the change, the next screen must not say that it has failed.
      if (!failures.some(isUnconfirmed)) change?.markAsUnsaved()
      // Let the screen react to the unexpected code, for example show for a moment that the change was refused.
      if (result.refusedBy === 'code') await options.onUnexpectedCode?.()
      if (maySendAgain(verb, failures)) continue
    }
    return verb.writes && mayBeSaved ? resultAfterUnconfirmedAttempt(result) : result
  }
}

/** Returns a successful result for a change that needn't be sent, because the servers already have its values. */
const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const emptyResponse = decodeResponse(verb, [], {})
  // The list of accepted codes begins with the code for success. Screens without such a list don't need the code.
  const code = Array.isArray(options.codes) ? options.codes[0] : ''
  return { status: 'answered', carriedOut: 'yes', response: { ...emptyResponse, code, outcome: outcomes.done } }
}

// ---- An attempt ----
//
//   The response                       Was a change carried out?    Then the app
//   is accepted by the screen          yes or no, as it says        returns it
//   reports an error                   no                           tries again
//   has an unexpected state or code    no *                         tries again, or opens another screen
//   is missing or incomplete           unconfirmed                  tries again *
//   can't be decrypted                 unconfirmed                  opens the update screen, or tests the connection
//   shows that data has changed        yes or unconfirmed           opens the screen where the user can continue
//
// * Changes that must only be sent `once`, such as orders, are also unconfirmed after most unexpected codes. As soon as one is
//   unconfirmed, the app doesn't try again, but opens the screen where the user can check it.

const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  earlierFailures: FailedAttempt[],
) => {
  const { verb } = request
  // `performance` may stop while the phone sleeps, and the app could then send a change again hours later.
  const clock = verb.writes ? Date : performance
  const startedAt = clock.now()
  const result = await resolveIfUserStays(sendAndCheck(request, values, nextTimeoutMs(verb, earlierFailures)))
  const description =
    result.status === 'answered' ? `answered by code ${result.response.code || 'none'}` : result.reason
  writeLog(screenContext.logSection, `${verb.name} : ${description} (${earlierFailures.length})`)
  // The difference is negative if the phone's clock was set back.
  return { ...result, durationMs: Math.abs(clock.now() - startedAt) }
}

const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  idleTimeoutMs: number,
): Promise<RequestResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    // If the user has left, ignore the response: checking it would store its change tokens.
    return await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // If the phone was already offline, the servers certainly haven't received the request.
    return { status: 'failed', carriedOut: hadNetwork ? 'unconfirmed' : 'no', reason: String(error) }
  }
}

const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installServers : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes !== undefined, idleTimeoutMs })
}

// ---- Whether to send the request again after a failed attempt ----

interface FailedAttempt extends Failure {
  durationMs: number
}

/** Whether the servers may have processed the request. */
const isUnconfirmed = ({ carriedOut }: Failure) => carriedOut === 'unconfirmed'

/** Returns how long the next attempt may wait for data from the servers. `failures` are the attempts so far. */
const nextTimeoutMs = ({ retry }: Verb, failures: FailedAttempt[]) => {
  const cancelsSlowFirstAttempt = retry === 'replaceFirst'
  // The first connection may be dead, so try another one soon.
  if (cancelsSlowFirstAttempt && failures.length === 0) return slowResponseMs
  // All attempts together may wait for a minute, without the time of a first attempt that was cancelled early.
  let timeLeftMs = cancelsSlowFirstAttempt ? slowResponseMs + 60_000 : 60_000
  // Attempts with a clear result, such as a refusal or a missing network, don't use up any of this time.
  for (const { durationMs } of failures.filter(isUnconfirmed)) timeLeftMs -= durationMs
  return timeLeftMs
}

const maxAttempts = 5

const maySendAgain = (verb: Verb, failures: FailedAttempt[]) => {
  if (failures.some(isUnconfirmed) && verb.writes === 'once') return false
  return failures.length < maxAttempts && nextTimeoutMs(verb, failures) > 0
}

// ---- After the last attempt ----

/** Returns the result of a change if an attempt before the last one may already have saved it. */
const resultAfterUnconfirmedAttempt = <Response extends { code: string }>(
  lastResult: RequestResult<Response>,
): RequestResult<Response> => {
  if (lastResult.carriedOut === 'yes') return lastResult
  if (lastResult.status === 'failed') return { ...lastResult, carriedOut: 'unconfirmed' }
  const { response } = lastResult
  const outcome = changeOutcome(response)
  // If there was nothing left to change, an earlier attempt has saved the change.
  if (outcome === outcomes.nothingToDo) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  if (outcome !== outcomes.refused) return lastResult
  return { status: 'failed', carriedOut: 'unconfirmed', reason: 'refused', obstacle: 'refusedLater' }
}

// ---- If the screen gets no response ----

/** Usually opens another screen, or reloads the current one. */
const continueWithoutResponse = async <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  { carriedOut, obstacle, refusedBy }: Failure,
) => {
  const mayBeSaved = carriedOut === 'unconfirmed'
  // The tapped button shows whether this change was saved, so it's only recorded now that it stays unconfirmed.
  if (mayBeSaved && verb.hasVisibleResult) recordUnconfirmedChange()
  if (obstacle === 'missingRight') return showMissingRights(verb)
  if (verb.writes && carriedOut === 'no') persistent.flashMessage = 'failed'

  // The app's data is outdated. Tell the user what has changed, and open the screen where they can continue.
  if (typeof obstacle === 'object') return handleTokenChange(obstacle, screenContext.placement)
  if (obstacle === 'noAccess') return leaveAccount()
  if (obstacle === 'unreadable' && !verb.failsSilently) return updateOrTestConnection(verb)
  // The user could place an order twice, for example, so open the screen where they can check it first.
  if (obstacle === 'refusedLater' || (mayBeSaved && verb.writes === 'once')) {
    const { unconfirmedChangeFallback = () => openScreenToCheckChange(options.screenToCheck) } = options
    return unconfirmedChangeFallback()
  }

  // All attempts have failed.
  if (!verb.writes) {
    // If the screen no longer needs the data, the user needn't know about the failure.
    if (options.isStillWanted?.() === false) return
    // Testing the connection takes a while.
    options.showBusy?.()
  }
  const { fallback, unexpectedCodeFallback, unexpectedStateFallback } = options
  if (fallback) return fallback()
  if (refusedBy === 'state' && unexpectedStateFallback) return unexpectedStateFallback()
  if (refusedBy === 'code' && unexpectedCodeFallback) return unexpectedCodeFallback()
  if (refusedBy === 'code' && verb.family === 'RDcom') return reopenScreenWithShell()
  if (!verb.failsSilently) return testConnection(verb)
}

// The app loads these on demand, because they are seldom needed.
const testConnection = (verb: Verb) =>
  import('./connectivity').then(tests => tests.testConnection(verb, screenContext.placement), reloadWithBackoff)
const updateOrTestConnection = (verb: Verb) =>
  import('./connectivity').then(tests => tests.updateOrTestConnection(verb, screenContext.placement), reloadWithBackoff)

/** The user stays signed in. */
const leaveAccount = async () => {
  const hasFailedChange = hasFailureMessage()
  await import('../account/signInState').then(signIn => signIn.leaveAccount(), reloadWithBackoff)
  // Leaving the account has deleted this message.
  if (hasFailedChange) persistent.flashMessage = 'failed'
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

// ---- The options of a request ----

/**
 * Returns the values to send, or 'alreadySaved' if the servers already have them. Called before each attempt.
 * `mayBeSaved` is true if the servers may have saved the values of an earlier attempt.
 */
export type GetRequestValues<V extends Fields> = (
  mayBeSaved: boolean,
) => ValuesOf<V> | Promise<ValuesOf<V> | 'alreadySaved'>

export interface RequestOptions<Response = unknown> {
  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /** True if the screen displays refusals itself, and so also accepts responses whose first field, the state, isn't "on". */
  acceptsAnyState?: boolean

  /**
   * Return false to cancel the request without a message. Called before each attempt. If all attempts to load data have
   * failed, also called before `fallback` or its default.
   */
  isStillWanted?: () => boolean
  /** Shows that the app is busy. Called at the same times as `isStillWanted`. */
  showBusy?: () => void
  /** Called after each unexpected code, for example to show the refusal for a moment. The next attempt waits for this. */
  onUnexpectedCode?: () => Promise<unknown>

  /**
   * What the app does if the response has an unexpected code. By default, it usually repeats the request. Even with
   * 'leaveAccount', it repeats a change that the database has refused (`writeFailedCode`).
   */
  unexpectedCodeAction?: 'leaveAccount'
  /**
   * What the app does when all attempts have failed. By default, it usually tests the connection. This function needn't
   * tell the user that a change has failed, because the next screen does. Not called if the user has to continue on another
   * screen, for example because an order may have been placed, or because the account has changed.
   */
  fallback?: () => unknown
  /** Replaces the default for `fallback` if the last attempt failed because of an unexpected response code. */
  unexpectedCodeFallback?: () => unknown
  /** Replaces the default for `fallback` if the last attempt failed because the response's state wasn't "on". */
  unexpectedStateFallback?: () => unknown
  /** Opens what shows whether a `writesOnce` change was saved. By default, this is `screenToCheck` or the current screen. */
  unconfirmedChangeFallback?: () => void

  /** The screen where the user can check whether the change was saved. The notice about the change links to it. */
  screenToCheck?: ScreenName
  /** The fields that the change saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

export interface PendingRequest<V extends Verb> {
  verb: V
  getValues: GetRequestValues<V['requestFields']>
  options: RequestOptions<ResponseOf<V>>
}
