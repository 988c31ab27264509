// Sends requests. The user may leave the screen at any time, so what the next screen has to say about a change is stored:
//
//   while its values are fetched   that nothing was changed
//   when it is sent                that the user has to check it, and that the typed text was sent
//   after a clear response         nothing. If the change was saved, the typed text is deleted, too
//   without a clear response       the same as when it was sent
//
// Orders and photos store more: see `userStorage.sentOrder` and `userStorage.pendingPhoto`.
import { writeLog } from '../console'
import { installCode, installServers } from '../constants'
import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import { outcomes, type ValuesOf } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, decodeResponse, encodeRequestValues } from '../wire/verbEncoding'
import { type Answer, type AttemptResult, changeOutcome, checkResponse } from './checkResponse'
import type { GetRequestValues, PendingRequest, RequestOptions } from './requestOptions'
import { resolveIfUserStays, screenContext } from './screenContext'
import { currentCountryServerUrls, sendAndRepeatIfSlow, sendToRandomServer, slowResponseMs } from './servers'
import {
  recordUnconfirmedChange,
  removeUnconfirmedChange,
  storeFailureMessage,
  type UnconfirmedChange,
} from './unconfirmedChanges'
import { markInput, markInputAsSaved } from './unsavedInput'
import {
  type Failure,
  mustUserCheck,
  type NeedsFallback,
  openScreenToCheckChange,
  resultAfterLastFailure,
  unclearResult,
} from './unusableResponse'

type RequestResult<Response> = Answer<Response> | NeedsFallback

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
  // If the tapped button shows whether the change was saved, `unclearResult` only records it if that stays unclear.
  const isTracked = verb.writes && !verb.hasVisibleResult
  const result = await (isTracked ? sendTrackedChange(request) : sendWithRetries(request))
  if (result.status === 'answered') return result.response
  const mayBeSaved = result.carriedOut === 'maybe'
  await result.fallback(mayBeSaved)
  return waitUntilScreenCloses()
}

const sendTrackedChange = async <V extends Verb>(request: PendingRequest<V>) => {
  const { screenToCheck, savedFields } = request.options
  // The change may affect these lists, even if the response never arrives.
  if (!request.verb.keepsCachedLists) clearListCache()
  let unconfirmedChange: UnconfirmedChange | undefined
  const result = await sendWithRetries(request, () => {
    unconfirmedChange = recordUnconfirmedChange(screenToCheck)
    markInput('sent', savedFields)
  })
  // If it's unclear whether the change was saved, the next screen says so, and the typed text stays marked as sent.
  if (result.carriedOut === 'maybe') return result
  if (unconfirmedChange) removeUnconfirmedChange(unconfirmedChange)
  if (result.carriedOut === 'yes') markInputAsSaved(savedFields)
  else markInput('notSaved', savedFields)
  return result
}

/**
 * Sends a request, and repeats it after each failure, as long as another attempt is allowed. Calls `onFirstAttempt`
 * when the values are ready to be sent, unless the servers already have them.
 */
const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  onFirstAttempt = () => {},
): Promise<RequestResult<ResponseOf<V>>> => {
  const failures: FailedAttempt[] = []
  while (true) {
    // Get the values again for each attempt: they may have changed, or the last attempt may have saved them.
    const values = await prepareValues(request, mayBeCarriedOut(failures))
    if (values === 'alreadySaved') return alreadySavedResult(request)
    if (failures.length === 0) onFirstAttempt()
    const result = await makeAttempt(request, values, failures)
    if (result.status !== 'failed') return resultAfterResponse(request, result, failures)
    // Let the screen react to the unexpected code, for example show for a moment that the change was refused.
    if (result.unexpectedCode) await request.options.onUnexpectedCode?.()
    failures.push(result)
    if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, result, mayBeCarriedOut(failures))
  }
}

// ---- Before each attempt ----

/**
 * Returns the values that a request sends, or 'alreadySaved' if the servers already have them. Never resolves if the
 * request is no longer needed. `mayBeSaved` is true if an earlier attempt may have saved the values.
 */
const prepareValues = async <V extends Verb>({ verb, getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const { isStillWanted, showBusy, screenToCheck = screenContext.resultScreen } = options
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  showBusy?.()
  if (screenContext.waitForNetwork && !verb.writes) await screenContext.waitForNetwork()
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  // After an attempt that may have saved the change, the next screen must not say that it has failed.
  if (!isStillFetching || mayBeSaved) return resolveIfUserStays(values)
  const removeFailureMessage = storeFailureMessage(screenToCheck)
  const fetchedValues = await resolveIfUserStays(values)
  removeFailureMessage()
  return fetchedValues
}

/** Returns a successful result for a change that needn't be sent, because the servers already have its values. */
const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const emptyResponse = decodeResponse(verb, [], {})
  // The list of accepted codes begins with the code for success. Screens without such a list don't need the code.
  const code = Array.isArray(options.codes) ? options.codes[0] : ''
  return { status: 'answered', carriedOut: 'yes', response: { ...emptyResponse, code, outcome: outcomes.done } }
}

// ---- An attempt ----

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
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${earlierFailures.length})`)
  // The difference is negative if the phone's clock was set back.
  return { ...result, durationMs: Math.abs(clock.now() - startedAt) }
}

const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    // If the user has left, ignore the response: checking it would store its change tokens.
    return await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // If the phone was already offline, the servers certainly haven't received the request.
    return { status: 'failed', carriedOut: hadNetwork ? 'maybe' : 'no', reason: String(error) }
  }
}

const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installServers : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'needsFallback') return `leads elsewhere: ${result.reason || 'no code'}`
  return result.reason
}

// ---- After a failed attempt ----

interface FailedAttempt extends Failure {
  durationMs: number
}

const isUnclear = ({ carriedOut }: FailedAttempt) => carriedOut === 'maybe'

/** Whether the servers may have processed the request in one of these attempts. */
const mayBeCarriedOut = (failures: FailedAttempt[]) => failures.some(isUnclear)

/** Returns how long the next attempt may wait for data from the servers. `failures` are the attempts so far. */
const nextTimeoutMs = ({ retry }: Verb, failures: FailedAttempt[]) => {
  const cancelsSlowFirstAttempt = retry === 'replaceFirst'
  // The first connection may be dead, so try another one soon.
  if (cancelsSlowFirstAttempt && failures.length === 0) return slowResponseMs
  // All attempts together may wait for a minute, without the time of a first attempt that was cancelled early.
  let timeLeftMs = cancelsSlowFirstAttempt ? slowResponseMs + 60_000 : 60_000
  // Attempts with a clear result, such as a refusal or a missing network, don't use up any of this time.
  for (const { durationMs } of failures.filter(isUnclear)) timeLeftMs -= durationMs
  return timeLeftMs
}

const maxAttempts = 5

const maySendAgain = (verb: Verb, failures: FailedAttempt[]) => {
  if (mayBeCarriedOut(failures) && mustUserCheck(verb)) return false
  return failures.length < maxAttempts && nextTimeoutMs(verb, failures) > 0
}

// ---- After a response ----

/** Usually, this is simply the result of the last attempt. */
const resultAfterResponse = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  lastResult: RequestResult<ResponseOf<V>>,
  earlierFailures: FailedAttempt[],
): RequestResult<ResponseOf<V>> => {
  const mayAlreadyBeSaved = verb.writes && mayBeCarriedOut(earlierFailures)
  if (!mayAlreadyBeSaved) return lastResult
  if (lastResult.status === 'needsFallback') return unclearResult(verb, lastResult.fallback)
  const { response } = lastResult
  const outcome = changeOutcome(response)
  // If there was nothing left to change, an earlier attempt has saved the change.
  if (outcome === outcomes.nothingToDo) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  // The last attempt was refused, but an earlier one may have saved the change, so the user has to check it.
  if (outcome === outcomes.refused) return unclearResult(verb, () => openScreenToCheckChange(options.screenToCheck))
  return lastResult
}
