// The rules for sending a request again after it has failed.
import type { Verb } from '../wire/verb'
import type { Failure } from './checkResponse'
import { slowResponseMs } from './servers'

/** An attempt to send a request that has failed, and how long it took. */
export interface FailedAttempt extends Failure {
  durationMs: number
}

const maxAttempts = 5

/** How long the app waits for servers that don't respond, in all attempts together. */
const maxSilenceMs = 60_000

/**
 * Whether a request may be sent again although the servers may have carried it out. False for an order, for example,
 * which would be placed twice.
 */
export const isSafeToRepeat = ({ retry }: Verb): boolean => retry !== 'ifNotCarriedOut'

/** Whether the servers may have carried out one of these attempts, because there was no clear response to it. */
export const mayBeCarriedOut = (failures: FailedAttempt[]): boolean =>
  failures.some(({ carriedOut }) => carriedOut === 'maybe')

/**
 * Whether the first attempt is cancelled early if the response is slow, because its connection may be dead. Needed for
 * requests that must not run twice at the same time.
 */
const cancelsSlowFirstAttempt = ({ retry }: Verb) => retry === 'replaceFirst'

/** Returns how long the app still waits for servers that don't respond, after these failed attempts. */
const timeLeftMs = (verb: Verb, failures: FailedAttempt[]) => {
  // If the first attempt is cancelled early, its time is added, so that the others still have the full minute.
  let timeLeft = cancelsSlowFirstAttempt(verb) ? slowResponseMs + maxSilenceMs : maxSilenceMs
  for (const { carriedOut, durationMs } of failures) {
    // Only attempts without a clear response use up the time.
    if (carriedOut === 'maybe') timeLeft -= durationMs
  }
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
