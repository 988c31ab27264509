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
 * Returns the result of a change that was sent again, because an earlier attempt may have saved it, but got no clear
 * response. If there is nothing left to do, the earlier attempt has saved the change. If the servers refuse the change
 * now, it may still have been saved before, so a screen opens where the user can check it.
 */
const resultOfRepeatedChange = <Response extends { code: string }>(
  lastAnswer: Answer<Response>,
  screenToCheck?: ScreenName,
): RequestResult<Response> => {
  const { response } = lastAnswer
  const outcome = changeOutcome(response)
  if (outcome === outcomes.refused) return unconfirmed(() => openScreenToCheckChange(screenToCheck))
  if (outcome === outcomes.nothingToDo) {
    return { status: 'answered', carriedOut: 'yes', response: { ...response, outcome: outcomes.done } }
  }
  return lastAnswer
}

/**
 * Returns the result of a request after its last response. Usually, that's the result of the last attempt. But if an
 * earlier attempt may already have saved a change, a last response that the screen can't use leaves this open. The next
 * screen then says that the change may not have been saved.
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
 * Returns the result of a request whose attempts have all failed. The result contains the function that runs next
 * (`fallback`), for example to test the connection.
 */
export const resultAfterLastFailure = (request: AnyRequest, failures: FailedAttempt[]): RequestResult<never> => {
  const fallback = fallbackAfter(request, failures.at(-1))
  if (!request.verb.writes) return resultOfFailedRead(fallback, request.options)
  if (!mayBeCarriedOut(failures)) return resultOfFailedChange(fallback)
  return resultOfUnclearChange(request, fallback)
}
