// Checks the decrypted content of a response, which consists of a state, a code and values, such as ["on", "1174", "5"].
import { reloadWithBackoff } from '../navigation'
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import { notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import { decodeResponse, type ResponseOf, type Verb } from '../wire/verb'
import type { AttemptResult, Failure, NeedsFallback } from './attemptResult'
import { runWithLogoutFunctions } from './changeTokens'
import { reopenScreenWithShell } from './reopenScreen'
import type { PendingRequest } from './requestOptions'
import { mustUserCheck } from './retryRules'
import { changeOutcome } from './saveConfirmation'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether a request counts as carried out although the servers report an error. */
const carriedOutDespiteError = (verb: Verb, code: string) =>
  // An order, for example, may have been placed before the error occurred, unless the database refused it. Other
  // requests count as not carried out, because the app can simply send them again.
  mustUserCheck(verb) && code !== writeFailedCode ? 'maybe' : 'no'

const isExpectedCode = <V extends Verb>({ verb, options }: PendingRequest<V>, response: ResponseOf<V>) => {
  const { codes = [successCode] } = options
  if (typeof codes === 'function') return codes(response)
  return codes === 'any' || !verb.hasCode || codes.includes(response.code)
}

/**
 * Leaves the account without signing the user out. The next screen says that a change has failed, unless an attempt may
 * have saved it.
 */
const leaveAccount = async ({ writes }: Verb, mayBeSaved: boolean) => {
  await runWithLogoutFunctions(logouts => logouts.leaveAccount())
  // Store this message last, because leaving the account deletes earlier messages.
  if (writes && !mayBeSaved) persistent.flashMessage = 'failed'
}

const isMissingRight = (verb: Verb, code: string) => {
  const hasSession = verb.family !== 'RD'
  // After a sign-in, the code for a missing right can also mean that the user is unknown.
  const mayBeSignIn = !verb.writes && (!hasSession || screenContext.placement !== placements.framed)
  return code === notAllowedCode && !mayBeSignIn
}

const showMissingRights = (verb: Verb) =>
  import('./showMissingRights')
    .then(message => message.showMissingRights(verb))
    .catch(() => {
      // The user only learns the reason when they try again.
      if (verb.writes) persistent.flashMessage = 'failed'
      reloadWithBackoff()
    })

const resultOfUnexpectedCode = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  code: string,
): Failure | NeedsFallback => {
  const carriedOut = carriedOutDespiteError(verb, code)
  // If the database has refused a change, the same request may succeed a moment later, so stay in the account.
  if (options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode) {
    return {
      status: 'needsFallback',
      carriedOut,
      reason: code,
      fallback: mayBeSaved => leaveAccount(verb, mayBeSaved),
    }
  }
  if (isMissingRight(verb, code)) {
    // Without the right, the servers haven't saved anything, not even an order.
    return { status: 'needsFallback', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  const isForAppointmentService = verb.family === 'RDcom'
  const afterLastAttempt =
    options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
  return { status: 'failed', carriedOut, reason: `code ${code}`, unexpectedCode: code, afterLastAttempt }
}

export const checkContent = <V extends Verb>(
  request: PendingRequest<V>,
  fields: string[],
  rawResponse: RawResponse,
): AttemptResult<ResponseOf<V>> => {
  const { verb, options } = request
  const [state, code = ''] = fields
  // With any other state, the servers report a refusal or an error.
  if (state !== successState && !options.acceptsAnyState) {
    const carriedOut = carriedOutDespiteError(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', afterLastAttempt: options.unexpectedStateFallback }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedCode(request, response)) return resultOfUnexpectedCode(request, response.code)
  const isDone = changeOutcome(response) === outcomes.done
  return { status: 'answered', carriedOut: isDone ? 'yes' : 'no', response }
}
