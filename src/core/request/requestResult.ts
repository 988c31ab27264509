// The result of a request after all attempts: a response for the screen, or a fallback.
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Answer, changeOutcome, type NeedsFallback } from './checkResponse'
import { type Fallback, openScreenToCheckChange, usualFallback } from './fallbacks'
import type { AnyRequest, RequestOptions } from './requestOptions'
import { type FailedAttempt, isSafeToRepeat, mayBeCarriedOut } from './retryRules'

/** A change that the servers may have saved. Nobody knows, because there was no clear response to one of the attempts. */
interface Unconfirmed {
  status: 'unconfirmed'
  carriedOut: 'maybe'
  fallback: Fallback
}

export type RequestResult<Response> = Answer<Response> | NeedsFallback | Unconfirmed

const unconfirmed = (fallback: Fallback): Unconfirmed => ({ status: 'unconfirmed', carriedOut: 'maybe', fallback })
const notCarriedOut = (fallback: Fallback): NeedsFallback => ({ status: 'needsFallback', carriedOut: 'no', fallback })

// ---- After a response ----

/**
 * Returns the result of a change that was sent again, although the servers may have saved it the first time. For that very
 * reason, they may find nothing to do the second time, or refuse the change.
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
 * Returns the result of a request after its last attempt. If that attempt needs a fallback, because the user lacks a right
 * by now, for example, an earlier attempt may still have saved the change.
 */
export const resultAfterResponse = <Response extends { code: string }>(
  { verb, options }: AnyRequest,
  lastResult: Answer<Response> | NeedsFallback,
  failures: FailedAttempt[],
): RequestResult<Response> => {
  const mayBeSavedBefore = verb.writes && mayBeCarriedOut(failures)
  if (!mayBeSavedBefore) return lastResult
  return lastResult.status === 'answered'
    ? resultOfRepeatedChange(lastResult, options.screenToCheck)
    : unconfirmed(lastResult.fallback)
}

// ---- After the last failure ----

/**
 * Returns the result of a request for data whose attempts have all failed. Its fallback only runs if the user still wants
 * the data. It usually tests the connection, which can take as long as an attempt, so `onAttempt` runs for it, too.
 */
const resultOfFailedRead = (fallback: Fallback, { isStillWanted, onAttempt }: RequestOptions<never>) =>
  notCarriedOut(() => {
    if (isStillWanted?.() === false) return
    onAttempt?.()
    fallback()
  })

/** Returns the result of a change that certainly wasn't saved. The next screen says so. */
const resultOfFailedChange = (fallback: Fallback) =>
  notCarriedOut(() => {
    persistent.flashMessage = 'failed'
    fallback()
  })

/**
 * Returns the result of a request whose attempts have all failed. If an order may have been placed, for example, the user
 * has to check that before they repeat it.
 */
export const resultAfterLastFailure = (
  { verb, options }: AnyRequest,
  failures: FailedAttempt[],
): RequestResult<never> => {
  const fallbackForFailure = failures.at(-1)?.fallback
  const fallback = options.fallback ?? fallbackForFailure ?? usualFallback(verb)
  if (!verb.writes) return resultOfFailedRead(fallback, options)
  if (!mayBeCarriedOut(failures)) return resultOfFailedChange(fallback)
  const mustBeChecked = !isSafeToRepeat(verb)
  return unconfirmed(mustBeChecked ? () => openScreenToCheckChange(options.screenToCheck) : fallback)
}
