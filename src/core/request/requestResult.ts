// What a request leads to after its last attempt: a response for the screen, or a fallback. Without a usable response:
//
//   the request                         the app usually
//   asked for data                      tests the connection
//   was a change that has failed        tests the connection, and the next screen says that the change has failed
//   was a change that may be saved      tests the connection, and the next screen asks the user to check the change
//   was an order that may be placed     opens the screen where the user can check it
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { decodeResponse } from '../wire/verbEncoding'
import type { Answer, NeedsFallback } from './attemptResult'
import { openScreenToCheckChange } from './reopenScreen'
import type { PendingRequest } from './requestOptions'
import { type FailedAttempt, mayBeCarriedOut, mustUserCheck } from './retryRules'
import { changeOutcome } from './saveConfirmation'
import { recordUnconfirmedChange } from './unconfirmedChanges'
import { usualFallback } from './usualFallback'

export type RequestResult<Response> = Answer<Response> | NeedsFallback

/** The result if an attempt without a clear response may have saved the change. The next screen tells the user. */
const unclearResult = (verb: Verb, fallback: NeedsFallback['fallback']): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: 'maybe',
  fallback: mayBeSaved => {
    // All other changes were already recorded when they were sent.
    if (verb.hasVisibleResult) recordUnconfirmedChange()
    return fallback(mayBeSaved)
  },
})

/** Returns a successful result for a change that needn't be sent, because the servers already have its values. */
export const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const emptyResponse = decodeResponse(verb, [], {})
  // The list of accepted codes begins with the code for success. Screens without such a list don't need the code.
  const code = Array.isArray(options.codes) ? options.codes[0] : ''
  return { status: 'answered', carriedOut: 'yes', response: { ...emptyResponse, code, outcome: outcomes.done } }
}

/** Returns the result of a request after its last response. Usually, this is simply the result of the last attempt. */
export const resultAfterResponse = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  lastResult: Answer<ResponseOf<V>> | NeedsFallback,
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

/** Returns the result of a request whose attempts have all failed. */
export const resultAfterLastFailure = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  failures: FailedAttempt[],
): NeedsFallback => {
  const runFallback = options.fallback ?? failures.at(-1)?.fallbackAfterRetries ?? usualFallback(verb)
  if (verb.writes && mayBeCarriedOut(failures)) {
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
