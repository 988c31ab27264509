// Says whether a response means that a change was saved.
import { outcomes } from '../wire/codec'
import { changedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { Verb } from '../wire/verb'
import type { PendingRequest } from './requestOptions'
import { mustUserCheck } from './retryRules'

/** Returns how a change ended: one of the `outcomes`. A response without an outcome means that the change is done. */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome

/**
 * Whether the response to a change proves that it was saved. Only needed if the screen doesn't get the response, because
 * the app's data is outdated. In all unclear cases, the user has to check the change.
 */
export const confirmsSave = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  [state, code = '', outcome = '']: string[],
): boolean => {
  // The user has to check an order or a new ad, for example, even if the servers report success.
  if (state !== successState || mustUserCheck(verb)) return false
  const { codes = [successCode], screenToCheck } = options
  const checksWholeResponse = !Array.isArray(codes)
  if (checksWholeResponse) return confirmsSaveByOutcome(code, outcome)
  // If there is a screen where the user can check the change, they have to check it there.
  if (screenToCheck) return false
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  // The list of codes begins with the one for success.
  return code === codes[0] && !hasChangedNothing
}

/** For screens that check the whole response themselves, and not only its code. */
const confirmsSaveByOutcome = (code: string, outcome: string) => {
  // For a photo, for example, the outcome is "on".
  if (code === successCode) return outcome.toLowerCase() === outcomes.done
  // The outcome of a changed switch is its new state.
  return code === changedCode && /^[yn]$/i.test(outcome)
}

/**
 * Whether the servers may have carried out a request although they report an error. An order, for example, may have been
 * placed before the error occurred. Other requests count as not carried out, because the app can simply send them again.
 */
export const carriedOutDespiteError = (verb: Verb, code: string): 'maybe' | 'no' =>
  mustUserCheck(verb) && code !== writeFailedCode ? 'maybe' : 'no'
