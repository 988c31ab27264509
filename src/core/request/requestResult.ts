// The result of a request after all attempts: a response for the screen, or a fallback.
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Answer, changeOutcome, type Redirect } from './checkResponse'
import { type Fallback, openScreenToCheckChange, usualFallback } from './fallbacks'
import type { AnyRequest, RequestOptions } from './requestOptions'
import { type FailedAttempt, isSafeToRepeat, mayBeCarriedOut } from './retryRules'

/** A change that the servers may have saved. Nobody knows, because there was no clear response to one of the attempts. */
interface Unconfirmed {
  status: 'unconfirmed'
  carriedOut: 'maybe'
  fallback: Fallback
}

export type RequestResult<Response> = Answer<Response> | Redirect | Unconfirmed

const unconfirmed = (fallback: Fallback): Unconfirmed => ({ status: 'unconfirmed', carriedOut: 'maybe', fallback })

// ---- After a response ----

/**
 * Returns the result of a change that was sent again, although the servers may have saved it the first time.
 * `lastResult` is the result of the last attempt.
 */
const resultOfRepeatedChange = <Response extends { code: string }>(
  lastResult: Answer<Response> | Redirect,
  screenToCheck?: ScreenName,
): RequestResult<Response> => {
  // The user may lack a right by now, for example. But the change may have been saved before.
  if (lastResult.status === 'redirected') return unconfirmed(lastResult.fallback)
  const { response } = lastResult
  const outcome = changeOutcome(response)
  // There was nothing left to change, because the change is already saved.
  if (outcome === outcomes.nothingToDo) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  // The servers may have refused the change only because it is already saved, so the user has to check it.
  const mustBeChecked = outcome === outcomes.refused
  return mustBeChecked ? unconfirmed(() => openScreenToCheckChange(screenToCheck)) : lastResult
}

/** Returns the result of a request that has got a response, possibly after some failed attempts. */
export const resultAfterResponse = <Response extends { code: string }>(
  { verb, options }: AnyRequest,
  lastResult: Answer<Response> | Redirect,
  failures: FailedAttempt[],
): RequestResult<Response> =>
  verb.writes && mayBeCarriedOut(failures) ? resultOfRepeatedChange(lastResult, options.screenToCheck) : lastResult

// ---- After the last failure ----

/** Runs the fallback of a request for data, unless the user no longer wants the data. */
const runFallbackIfWanted = (fallback: Fallback, { isStillWanted, onAttempt }: RequestOptions<never>) => {
  // The user may have typed another search in the meantime, for example.
  if (isStillWanted?.() === false) return
  // The fallback usually tests the connection. That can take as long as an attempt, so the screen prepares for it, too.
  onAttempt?.()
  fallback()
}

/** Runs the fallback of a change that wasn't saved. The next screen says that nothing was changed. */
const runFallbackOfFailedChange = (fallback: Fallback) => {
  persistent.flashMessage = 'failed'
  fallback()
}

/** Returns the result of a request whose attempts have all failed. */
export const resultAfterLastFailure = (
  { verb, options }: AnyRequest,
  failures: FailedAttempt[],
): RequestResult<never> => {
  // The screen's own fallback comes first, and then the one for the reason of the last failure.
  const fallback = options.fallback ?? failures.at(-1)?.fallback ?? usualFallback(verb)
  if (!verb.writes) {
    return { status: 'redirected', carriedOut: 'no', fallback: () => runFallbackIfWanted(fallback, options) }
  }
  if (!mayBeCarriedOut(failures)) {
    return { status: 'redirected', carriedOut: 'no', fallback: () => runFallbackOfFailedChange(fallback) }
  }
  // Before the user repeats an order, for example, they have to check whether it was placed.
  return unconfirmed(isSafeToRepeat(verb) ? fallback : () => openScreenToCheckChange(options.screenToCheck))
}
