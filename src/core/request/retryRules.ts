// The rules for sending a request again after it has failed.
import type { Verb } from '../wire/verb'
import type { Failure } from './checkResponse'
import { slowResponseMs } from './servers'

/** A failed attempt to send a request, and how long it took. */
export interface FailedAttempt extends Failure {
  durationMs: number
}

const maxAttempts = 5

/**
 * Whether a request may be sent again although the servers may have processed it. False for an order, for example,
 * because it could be placed twice.
 */
const isSafeToRepeat = ({ retry }: Verb) => retry !== 'ifNotCarriedOut'

/**
 * Whether the user has to check a request if it's unclear whether the servers have processed it. True for an order, for
 * example, because the app can't simply send it again.
 */
export const mustUserCheck = (verb: Verb): boolean => !isSafeToRepeat(verb)

/** Whether the servers may have processed the request in this attempt. */
const isUnclear = ({ carriedOut }: FailedAttempt) => carriedOut === 'maybe'

/** Whether the servers may have processed the request in one of these attempts. */
export const mayBeCarriedOut = (failures: FailedAttempt[]): boolean => failures.some(isUnclear)

// ---- How long the app waits ----

/**
 * Whether a slow first attempt is cancelled before the request is sent again. Needed for requests that must not run
 * twice at the same time.
 */
const cancelsSlowFirstAttempt = ({ retry }: Verb) => retry === 'replaceFirst'

/** Returns how long the app waits for servers that don't respond, in all attempts together. */
const maxSilenceMs = (verb: Verb) =>
  // Add the time of a slow first attempt that is cancelled early, so that the later attempts still have a full minute.
  60_000 + (cancelsSlowFirstAttempt(verb) ? slowResponseMs : 0)

/** Returns how much longer the app may wait for servers that don't respond. `failures` are the attempts so far. */
const timeLeftMs = (verb: Verb, failures: FailedAttempt[]) => {
  let timeLeft = maxSilenceMs(verb)
  // Attempts with a clear result, such as a refusal or a missing network, don't use up any of this time.
  for (const { durationMs } of failures.filter(isUnclear)) timeLeft -= durationMs
  return timeLeft
}

/** Returns how long the next attempt may wait for data from the servers. `failures` are the attempts so far. */
export const nextTimeoutMs = (verb: Verb, failures: FailedAttempt[]): number => {
  const isFirst = failures.length === 0
  // Cancel a slow first attempt early, because its connection may be dead.
  return isFirst && cancelsSlowFirstAttempt(verb) ? slowResponseMs : timeLeftMs(verb, failures)
}

/** Whether the app sends a request again after these failed attempts. */
export const maySendAgain = (verb: Verb, failures: FailedAttempt[]): boolean => {
  // An order, for example, could be placed twice.
  if (mayBeCarriedOut(failures) && !isSafeToRepeat(verb)) return false
  return failures.length < maxAttempts && timeLeftMs(verb, failures) > 0
}
