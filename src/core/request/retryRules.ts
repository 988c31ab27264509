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
 * which would be placed twice.
 */
export const isSafeToRepeat = ({ retry }: Verb): boolean => retry !== 'ifNotCarriedOut'

/** Whether the servers may have processed the request in this attempt. */
const isUnclear = ({ carriedOut }: FailedAttempt) => carriedOut === 'maybe'

/** Whether the servers may have processed the request in one of these attempts. */
export const mayBeCarriedOut = (failures: FailedAttempt[]): boolean => failures.some(isUnclear)

// ---- How long the app waits ----

/**
 * Whether the first attempt is cancelled early if the response is slow, because its connection may be dead. Needed for
 * requests that must not run twice at the same time.
 */
const cancelsSlowFirstAttempt = ({ retry }: Verb) => retry === 'replaceFirst'

/**
 * Returns how long the app waits for servers that don't respond, in total across all attempts: one minute. If a slow
 * first attempt is cancelled early, its time is added, so that the later attempts still have a full minute.
 */
const maxSilenceMs = (verb: Verb) => 60_000 + (cancelsSlowFirstAttempt(verb) ? slowResponseMs : 0)

/**
 * Returns how much longer the app may wait for servers that don't respond. Attempts with a clear result, such as a
 * refusal or a missing network, don't use up any of this time.
 */
const timeLeftMs = (verb: Verb, failures: FailedAttempt[]) => {
  let timeLeft = maxSilenceMs(verb)
  for (const { durationMs } of failures.filter(isUnclear)) timeLeft -= durationMs
  return timeLeft
}

/** Returns how long the next attempt waits for data from the servers, after these failed attempts. */
export const nextTimeoutMs = (verb: Verb, failures: FailedAttempt[]): number => {
  const isFirst = failures.length === 0
  return isFirst && cancelsSlowFirstAttempt(verb) ? slowResponseMs : timeLeftMs(verb, failures)
}

/** Whether the app sends a request again after these failed attempts. */
export const maySendAgain = (verb: Verb, failures: FailedAttempt[]): boolean => {
  if (mayBeCarriedOut(failures) && !isSafeToRepeat(verb)) return false
  return failures.length < maxAttempts && timeLeftMs(verb, failures) > 0
}
