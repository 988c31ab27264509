// The rules for sending a request again after it has failed.
import type { Verb } from '../wire/verb'
import type { Failure } from './attemptResult'
import { slowResponseMs } from './servers'

export interface FailedAttempt extends Failure {
  durationMs: number
}

const maxAttempts = 5

/**
 * Whether the user has to check a request if it's unclear whether the servers have processed it. True for an order, for
 * example, because it could be placed twice if the app simply sent it again.
 */
export const mustUserCheck = ({ retry }: Verb): boolean => retry === 'ifNotCarriedOut'

const isUnclear = ({ carriedOut }: FailedAttempt) => carriedOut === 'maybe'

/** Whether the servers may have processed the request in one of these attempts. */
export const mayBeCarriedOut = (failures: FailedAttempt[]): boolean => failures.some(isUnclear)

/** Returns how long the next attempt may wait for data from the servers. `failures` are the attempts so far. */
export const nextTimeoutMs = ({ retry }: Verb, failures: FailedAttempt[]): number => {
  const cancelsSlowFirstAttempt = retry === 'replaceFirst'
  // The first connection may be dead, so try another one soon.
  if (cancelsSlowFirstAttempt && failures.length === 0) return slowResponseMs
  // All attempts together may wait for a minute, without the time of a first attempt that was cancelled early.
  let timeLeftMs = cancelsSlowFirstAttempt ? slowResponseMs + 60_000 : 60_000
  // Attempts with a clear result, such as a refusal or a missing network, don't use up any of this time.
  for (const { durationMs } of failures.filter(isUnclear)) timeLeftMs -= durationMs
  return timeLeftMs
}

/** Whether the app sends a request again after these failed attempts. */
export const maySendAgain = (verb: Verb, failures: FailedAttempt[]): boolean => {
  if (mayBeCarriedOut(failures) && mustUserCheck(verb)) return false
  return failures.length < maxAttempts && nextTimeoutMs(verb, failures) > 0
}
