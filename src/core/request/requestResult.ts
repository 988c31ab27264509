// The result of a request after all attempts: a response for the screen, or a fallback.
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Answer, changeOutcome, type NeedsFallback } from './checkResponse'
import { type Fallback, openScreenToCheckChange, usualFallback } from './fallbacks'
import type { AnyRequest, RequestOptions } from './requestOptions'
import { type FailedAttempt, mayBeCarriedOut, mustUserCheck } from './retryRules'

/**
 * The result of a change if it's unclear whether the servers have saved it, because there was no clear response to one
 * of the attempts. The next screen then says that the change may not have been saved.
 */
interface Unconfirmed {
  status: 'unconfirmed'
  carriedOut: 'maybe'
  fallback: Fallback
}

export type RequestResult<Response> = Answer<Response> | NeedsFallback | Unconfirmed

const unconfirmed = (fallback: Fallback): Unconfirmed => ({ status: 'unconfirmed', carriedOut: 'maybe', fallback })

// ---- After a response ----

/** Returns the result of a change that was sent again after an attempt without a clear response. */
const resultOfRepeatedChange = <Response extends { code: string }>(
  lastAnswer: Answer<Response>,
  screenToCheck?: ScreenName,
): RequestResult<Response> => {
  const { response } = lastAnswer
  const outcome = changeOutcome(response)
  // If there was nothing left to change, an earlier attempt has saved the change.
  const wasSavedEarlier = outcome === outcomes.nothingToDo
  if (wasSavedEarlier) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  // The last attempt was refused, but an earlier one may have saved the change, so the user has to check it.
  if (outcome === outcomes.refused) return unconfirmed(() => openScreenToCheckChange(screenToCheck))
  return lastAnswer
}

/** Returns the result of a request after its last response. Usually, this is simply the result of the last attempt. */
export const resultAfterResponse = <Response extends { code: string }>(
  { verb, options }: AnyRequest,
  lastResult: Answer<Response> | NeedsFallback,
  earlierFailures: FailedAttempt[],
): RequestResult<Response> => {
  // If there was no clear response to an earlier attempt, that attempt may have saved the change.
  const mayAlreadyBeSaved = verb.writes && mayBeCarriedOut(earlierFailures)
  if (!mayAlreadyBeSaved) return lastResult
  if (lastResult.status === 'answered') return resultOfRepeatedChange(lastResult, options.screenToCheck)
  // The screen can't use the last response. The next screen then says that the change may not have been saved.
  return unconfirmed(lastResult.fallback)
}

// ---- After the last failure ----

/** Returns the result of a request for data whose attempts have all failed. `fallback` is what the app does next. */
const resultOfFailedRead = (fallback: Fallback, { isStillWanted, showBusy }: RequestOptions<never>): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: 'no',
  fallback: () => {
    // The screen no longer needs the data, so the user needn't know about the failure.
    if (isStillWanted?.() === false) return
    // `fallback` usually tests the connection, which takes a while.
    showBusy?.()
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

/** Returns the result of a change whose last attempt has failed, although one of the attempts may have saved it. */
const resultOfUnclearChange = ({ verb, options }: AnyRequest, fallback: Fallback) =>
  // The user could place an order twice, for example, so open the screen where they can check it first.
  unconfirmed(mustUserCheck(verb) ? () => openScreenToCheckChange(options.screenToCheck) : fallback)

/**
 * Returns what the app does after the last failure: what the screen has set, or else what this kind of failure requires,
 * or else the default, which is usually to test the connection.
 */
const fallbackAfter = ({ verb, options }: AnyRequest, lastFailure?: FailedAttempt) =>
  options.fallback ?? lastFailure?.afterLastAttempt ?? usualFallback(verb)

/** Returns the result of a request whose attempts have all failed. */
export const resultAfterLastFailure = (request: AnyRequest, failures: FailedAttempt[]): RequestResult<never> => {
  // What the app does next, for example test the connection.
  const fallback = fallbackAfter(request, failures.at(-1))
  const isForData = !request.verb.writes
  if (isForData) return resultOfFailedRead(fallback, request.options)
  // The next screen says that the change has failed, or that it may not have been saved if this is unclear.
  return mayBeCarriedOut(failures) ? resultOfUnclearChange(request, fallback) : resultOfFailedChange(fallback)
}
