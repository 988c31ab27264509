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
const needsFallback = (fallback: Fallback): NeedsFallback => ({ status: 'needsFallback', carriedOut: 'no', fallback })

// ---- After a response ----

/**
 * Returns the result of a change that was sent again after an attempt that may have saved it. If the servers report
 * that there is nothing to do, the change is already saved. If they refuse it now, the user has to check whether it was
 * saved.
 */
const resultOfRepeatedChange = <Response extends { code: string }>(
  lastAnswer: Answer<Response>,
  screenToCheck?: ScreenName,
): RequestResult<Response> => {
  const { response } = lastAnswer
  const outcome = changeOutcome(response)
  if (outcome === outcomes.refused) return unconfirmed(() => openScreenToCheckChange(screenToCheck))
  const isAlreadySaved = outcome === outcomes.nothingToDo
  if (!isAlreadySaved) return lastAnswer
  return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
}

/**
 * Returns the result of a request after its last response. Usually, that's the result of the last attempt. But if an
 * earlier attempt may have saved a change, and the app can't use the last response, the change stays unconfirmed.
 */
export const resultAfterResponse = <Response extends { code: string }>(
  { verb, options }: AnyRequest,
  lastResult: Answer<Response> | NeedsFallback,
  failures: FailedAttempt[],
): RequestResult<Response> => {
  const mayAlreadyBeSaved = verb.writes && mayBeCarriedOut(failures)
  if (!mayAlreadyBeSaved) return lastResult
  if (lastResult.status === 'answered') return resultOfRepeatedChange(lastResult, options.screenToCheck)
  return unconfirmed(lastResult.fallback)
}

// ---- After the last failure ----

/**
 * Returns the result of a request for data whose attempts have all failed. The fallback only runs if the user still
 * wants the data. It may test the connection, which can take as long as an attempt, so `onAttempt` runs first.
 */
const resultOfFailedRead = (fallback: Fallback, { isStillWanted, onAttempt }: RequestOptions<never>) =>
  needsFallback(() => {
    if (isStillWanted?.() === false) return
    onAttempt?.()
    fallback()
  })

/**
 * Returns the result of a change that definitely wasn't saved. The next screen tells the user that the change has
 * failed.
 */
const resultOfFailedChange = (fallback: Fallback) =>
  needsFallback(() => {
    persistent.flashMessage = 'failed'
    fallback()
  })

/**
 * Returns the result of a change that may have been saved, although all attempts have failed. The user has to check it first
 * if repeating it would do harm, such as placing an order twice.
 */
const resultOfUnclearChange = ({ verb, options }: AnyRequest, fallback: Fallback) =>
  unconfirmed(isSafeToRepeat(verb) ? fallback : () => openScreenToCheckChange(options.screenToCheck))

/**
 * Returns the fallback for the last failure. The screen's own choice comes first, then the fallback for this kind of
 * failure, then the usual one.
 */
const fallbackAfter = ({ verb, options }: AnyRequest, lastFailure?: FailedAttempt) =>
  options.fallback ?? lastFailure?.finalFallback ?? usualFallback(verb)

/** Returns the result of a request whose attempts have all failed. The result contains the fallback to run. */
export const resultAfterLastFailure = (request: AnyRequest, failures: FailedAttempt[]): RequestResult<never> => {
  const fallback = fallbackAfter(request, failures.at(-1))
  if (!request.verb.writes) return resultOfFailedRead(fallback, request.options)
  if (!mayBeCarriedOut(failures)) return resultOfFailedChange(fallback)
  return resultOfUnclearChange(request, fallback)
}
