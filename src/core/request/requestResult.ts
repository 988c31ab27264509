// The result of a request after all attempts: a response for the screen, or a fallback.
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Answer, changeOutcome, type NeedsFallback } from './checkResponse'
import { type Fallback, openScreenToCheckChange, usualFallback } from './fallbacks'
import type { AnyRequest, RequestOptions } from './requestOptions'
import { type FailedAttempt, isSafeToRepeat, mayBeCarriedOut } from './retryRules'

/** A change that may or may not have been saved, because there was no clear response to one of the attempts. */
interface Unconfirmed {
  status: 'unconfirmed'
  carriedOut: 'maybe'
  fallback: Fallback
}

export type RequestResult<Response> = Answer<Response> | NeedsFallback | Unconfirmed

const unconfirmed = (fallback: Fallback): Unconfirmed => ({ status: 'unconfirmed', carriedOut: 'maybe', fallback })

// ---- After a response ----

/**
 * Returns the result of a change after an earlier attempt without a clear response. If there was nothing left to do in
 * the last attempt, the earlier one has saved the change. If the last attempt was refused, the earlier one may still
 * have saved the change, so a screen opens where the user can check this.
 */
const resultOfRepeatedChange = <Response extends { code: string }>(
  lastAnswer: Answer<Response>,
  screenToCheck?: ScreenName,
): RequestResult<Response> => {
  const { response } = lastAnswer
  const outcome = changeOutcome(response)
  const wasSavedEarlier = outcome === outcomes.nothingToDo
  if (wasSavedEarlier) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  if (outcome === outcomes.refused) return unconfirmed(() => openScreenToCheckChange(screenToCheck))
  return lastAnswer
}

/**
 * Returns the result of a request that has got a response. Usually, that's the result of the last attempt. But an
 * earlier attempt without a clear response may already have saved a change. If the last response is then a refusal, or
 * one that the screen can't use, the next screen says that the change may not have been saved.
 */
export const resultAfterResponse = <Response extends { code: string }>(
  { verb, options }: AnyRequest,
  lastResult: Answer<Response> | NeedsFallback,
  earlierFailures: FailedAttempt[],
): RequestResult<Response> => {
  const mayAlreadyBeSaved = verb.writes && mayBeCarriedOut(earlierFailures)
  if (!mayAlreadyBeSaved) return lastResult
  if (lastResult.status === 'answered') return resultOfRepeatedChange(lastResult, options.screenToCheck)
  return unconfirmed(lastResult.fallback)
}

// ---- After the last failure ----

/**
 * Returns the result of a request for data whose attempts have all failed. If the screen still needs the data, the app
 * usually tests the connection (`fallback`). This takes a while, so `onAttempt` first shows again that the app is busy.
 */
const resultOfFailedRead = (
  fallback: Fallback,
  { isStillWanted, onAttempt }: RequestOptions<never>,
): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: 'no',
  fallback: () => {
    if (isStillWanted?.() === false) return
    onAttempt?.()
    fallback()
  },
})

/** Returns the result of a change that certainly wasn't saved. The next screen tells the user that it has failed. */
const resultOfFailedChange = (fallback: Fallback): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: 'no',
  fallback: () => {
    persistent.flashMessage = 'failed'
    fallback()
  },
})

/**
 * Returns the result of a change that may have been saved, although all attempts have failed. If repeating the change
 * would do harm, such as placing an order twice, a screen opens where the user can check it first.
 */
const resultOfUnclearChange = ({ verb, options }: AnyRequest, fallback: Fallback) =>
  unconfirmed(isSafeToRepeat(verb) ? fallback : () => openScreenToCheckChange(options.screenToCheck))

/**
 * Returns what the app does after the last failure. The screen's own choice comes first, then the one for this kind of
 * failure, then the usual one, which tests the connection.
 */
const fallbackAfter = ({ verb, options }: AnyRequest, lastFailure?: FailedAttempt) =>
  options.fallback ?? lastFailure?.afterLastAttempt ?? usualFallback(verb)

/**
 * Returns the result of a request whose attempts have all failed. There are three cases: a request for data, a change
 * that may have been saved, and a change that certainly wasn't. `fallback` is what the app does next, for example test
 * the connection.
 */
export const resultAfterLastFailure = (request: AnyRequest, failures: FailedAttempt[]): RequestResult<never> => {
  const fallback = fallbackAfter(request, failures.at(-1))
  const isForData = !request.verb.writes
  if (isForData) return resultOfFailedRead(fallback, request.options)
  return mayBeCarriedOut(failures) ? resultOfUnclearChange(request, fallback) : resultOfFailedChange(fallback)
}
