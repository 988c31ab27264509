// Sends requests. `retryRules.ts` says when a request is sent again, `checkResponse.ts` checks the responses, and
// `fallbacks.ts` takes over if there is no usable response. What is known about a change is stored, because the user
// may leave the screen at any time:
//
//   while its values are fetched   `persistent.flashMessage` says that nothing was changed
//   when it is sent                `persistent.unconfirmedChanges` names the screen where the user can check it,
//                                  `session.unsavedInput` marks the typed text as sent, and
//                                  `userStorage.sentOrder` says which line of the cart was ordered
//   after a clear response         all of this is cleared, and so is the typed text if it was saved
//   without a clear response       all of this stays, and `flashMessages.ts` shows it on the next screen
//
// While a photo waits for the network, `userStorage.pendingPhoto` stores what the photo is for.

import { writeLog } from '../console'
import { installCode } from '../constants'
import { isAnotherScreenOpening } from '../frames'
import { waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import type { ValuesOf } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, encodeRequestValues } from '../wire/verbEncoding'
import type { AttemptResult } from './attemptResult'
import { checkResponse } from './checkResponse'
import { millisecondsSince } from './millisecondsSince'
import type { GetRequestValues, PendingRequest, RequestOptions } from './requestOptions'
import { alreadySavedResult, type RequestResult, resultAfterLastFailure, resultAfterResponse } from './requestResult'
import { type FailedAttempt, mayBeCarriedOut, maySendAgain, nextTimeoutMs } from './retryRules'
import { screenContext } from './screenContext'
import { currentCountryServerUrls, installationServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'
import { recordUnconfirmedChange, removeUnconfirmedChange, type UnconfirmedChange } from './unconfirmedChanges'
import { markInputAsNotSent, markInputAsSaved, markInputAsSent } from './unsavedInput'
import { resolveIfUserStays, waitForValues } from './waitForValues'

/**
 * Returns the values for the next attempt, or 'alreadySaved' if the servers already have them. Never resolves if the
 * request is no longer needed. `mayBeSaved` is true if an earlier attempt may have saved the values.
 */
const prepareValues = async <V extends Verb>({ getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const { isStillWanted, showBusy, screenToCheck = screenContext.screenToCheck } = options
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  showBusy?.()
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  // After an attempt that may have saved the change, the next screen must not say that it has failed.
  return isStillFetching && !mayBeSaved ? waitForValues(values, screenToCheck) : resolveIfUserStays(values)
}

const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installationServerUrls() : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    return await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // If the phone was already offline, the servers certainly haven't received the request.
    return { status: 'failed', carriedOut: hadNetwork ? 'maybe' : 'no', reason: String(error) }
  }
}

const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'needsFallback') return `leads elsewhere: ${result.reason || 'no code'}`
  return result.reason
}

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
  return { ...result, durationMs: millisecondsSince(startedAt, clock) }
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
    if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, failures)
  }
}

/** Sends a change. Stores what is known about it, because the user may leave the screen before there is a response. */
const sendTrackedChange = async <V extends Verb>(request: PendingRequest<V>) => {
  const { screenToCheck, savedFields } = request.options
  // The change may affect these lists, even if the response never arrives.
  if (!request.verb.keepsCachedLists) clearListCache()
  let unconfirmedChange: UnconfirmedChange | undefined
  const result = await sendWithRetries(request, () => {
    unconfirmedChange = recordUnconfirmedChange(screenToCheck)
    markInputAsSent(savedFields)
  })
  // If it's unclear whether the change was saved, the next screen says so, and the typed text stays marked as sent.
  if (result.carriedOut === 'maybe') return result
  if (unconfirmedChange) removeUnconfirmedChange(unconfirmedChange)
  if (result.carriedOut === 'yes') markInputAsSaved(savedFields)
  else markInputAsNotSent(savedFields)
  return result
}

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
  // If the tapped button itself shows whether a change was saved, the change is only recorded if that stays unclear.
  const isTracked = verb.writes && !verb.hasVisibleResult
  const result = await (isTracked ? sendTrackedChange(request) : sendWithRetries(request))
  if (result.status === 'answered') return result.response
  if (result.status === 'unconfirmed' && !isTracked) recordUnconfirmedChange()
  await result.fallback()
  return waitUntilScreenCloses()
}
