// Decides what happens after a response: the screen gets it, the request is sent again, or a fallback runs.
// The usual results are:
//
//   The response                             status           carriedOut
//   is missing                               failed           maybe
//   shows that the app's data is outdated    needsFallback    yes if it confirms the change, otherwise maybe
//   can't be decrypted                       needsFallback    maybe
//   reports a refusal or an error            failed           no, but maybe for an order, for example
//   is accepted by the screen                answered         yes, or no if nothing was changed
import { releaseSettings } from '../constants'
import { outcomes } from '../wire/codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { ResponseOf, Verb } from '../wire/verb'
import { decodeResponse, responsePassphrase } from '../wire/verbEncoding'
import type { AttemptResult, Failure, NeedsFallback } from './attemptResult'
import { checkAndStoreTokens, handleTokenChange } from './changeTokens'
import {
  fallbackForUnreadableResponse,
  isAppUpdateRequest,
  leaveAccount,
  reopenScreenWithShell,
  showMissingRights,
} from './fallbacks'
import type { PendingRequest } from './requestOptions'
import { mustUserCheck } from './retryRules'
import { changeOutcome, confirmsSave } from './saveConfirmation'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether a request counts as carried out although the servers report an error. */
const carriedOutDespiteError = (verb: Verb, code: string) =>
  // An order, for example, may have been placed before the error occurred, unless the database refused it. Other
  // requests count as not carried out, because the app can simply send them again.
  mustUserCheck(verb) && code !== writeFailedCode ? 'maybe' : 'no'

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

const isExpectedResponse = <V extends Verb>({ verb, options }: PendingRequest<V>, response: ResponseOf<V>) => {
  const { codes = [successCode] } = options
  if (typeof codes === 'function') return codes(response)
  return codes === 'any' || !verb.hasCode || codes.includes(response.code)
}

const isMissingRight = (verb: Verb, code: string) => {
  // After a sign-in, the code for a missing right can also mean that the user is unknown.
  const mayBeSignIn = !verb.writes && (verb.family === 'RD' || screenContext.placement !== placements.framed)
  return code === notAllowedCode && !mayBeSignIn
}

const resultForUnexpectedCode = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  code: string,
): Failure | NeedsFallback => {
  const carriedOut = carriedOutDespiteError(verb, code)
  // If the database has refused a change, the same request may succeed a moment later, so stay in the account.
  if (options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode) {
    const fallback = (mayBeSaved = carriedOut === 'maybe') => leaveAccount(verb, mayBeSaved)
    return { status: 'needsFallback', carriedOut, reason: code, fallback }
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

export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb, options } = request
  const { ajx: encryptedContent = '', CIID: serversInstallCode } = rawResponse
  // The servers may have processed the request, although they sent no content.
  if (Object.keys(rawResponse).length === 0) return { status: 'failed', carriedOut: 'maybe', reason: 'no reply' }
  // With "vide", which means "empty", the servers report an error, so they haven't processed the request. If the app
  // asks for updates, this counts as an unreadable response instead, so that the app tests the connection.
  if (encryptedContent === 'vide' && !isAppUpdateRequest(verb)) {
    return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }
  }

  // During an installation or a sign-in, this also stores new tokens, even if the content turns out to be unreadable.
  const changedToken = checkAndStoreTokens(verb.transport, rawResponse)
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')
  // The app's data is outdated. Tell the user what has changed, and open the screen where they can continue.
  if (changedToken) {
    return {
      status: 'needsFallback',
      carriedOut: confirmsSave(request, fields) ? 'yes' : 'maybe',
      reason: changedToken.responseField,
      fallback: () => handleTokenChange(changedToken, screenContext.placement),
    }
  }
  if (content === ERROR_DECRYPTED) {
    const result = { carriedOut: 'maybe', reason: 'unreadable' } as const
    const fallback = fallbackForUnreadableResponse(verb, serversInstallCode)
    return fallback ? { ...result, status: 'needsFallback', fallback } : { ...result, status: 'failed' }
  }
  if (fields.length < 2) return { status: 'failed', carriedOut: 'maybe', reason: 'no data' }

  const [state, code = ''] = fields
  // With any other state, the servers report a refusal or an error.
  if (state !== successState && !options.acceptsAnyState) {
    const carriedOut = carriedOutDespiteError(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', afterLastAttempt: options.unexpectedStateFallback }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedResponse(request, response)) return resultForUnexpectedCode(request, response.code)
  const isDone = changeOutcome(response) === outcomes.done
  return { status: 'answered', carriedOut: isDone ? 'yes' : 'no', response }
}
