// Decides what follows the response to one attempt: the screen gets it, the request may be sent again, or a fallback runs.
import { releaseSettings } from '../constants'
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import {
  Function_checkDataReturn as checkDecryption,
  b64_replace_decrypted as decrypt,
  decryptResponse,
  unreadableData,
} from '../wire/envelope'
import { changedCode, notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import { decodeResponse, type ResponseOf, responsePassphrase, type Verb } from '../wire/verb'
import { type ChangeToken, findChangedTokenAndStoreNew, runWithLogoutFunctions } from './changeTokens'
import { type Fallback, fallbackForUnreadableResponse, isAppUpdateRequest, reopenScreenWithShell } from './fallbacks'
import type { AnyRequest, PendingRequest, RequestOptions } from './requestOptions'
import { isSafeToRepeat } from './retryRules'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether the servers have carried out a request. 'maybe' if there was no clear response. */
export type CarriedOut = 'yes' | 'no' | 'maybe'

/** A response that the screen can use. */
export interface Answer<Response> {
  status: 'answered'
  carriedOut: 'yes' | 'no'
  response: Response
}

/** There was no response, or not the expected one. The request may be sent again. */
export interface Failure {
  status: 'failed'
  carriedOut: 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** The code of the response, if the attempt has failed because of it. */
  code?: string
  /** Runs if this was the last attempt. */
  fallback?: Fallback
}

/** The screen can't use the response, and sending the request again wouldn't help. So a fallback runs at once. */
export interface Redirect {
  status: 'redirected'
  carriedOut: CarriedOut
  /** For the developers' log. */
  reason?: string
  fallback: Fallback
}

/** The result of sending a request once. */
export type AttemptResult<Response> = Answer<Response> | Failure | Redirect

/** Returns whether the servers have carried out a request although they report an error: 'no', or 'maybe'. */
const carriedOutDespiteError = (verb: Verb, code: string) => {
  // The database has refused to save anything.
  if (code === writeFailedCode) return 'no'
  // Usually, an error means that nothing was done. But an order, for example, may have been placed before the error
  // occurred. It must not be placed twice, so the app doesn't rely on the error.
  return isSafeToRepeat(verb) ? 'no' : 'maybe'
}

/** Returns how a change ended: one of the `outcomes`. A response without an outcome means that the change is done. */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome

// ---- Errors and changed tokens ----

/** What the servers send in place of the encrypted content if there was an error. It is French for "empty". */
const noContent = 'vide'

/** Whether the server reports an error instead of content. */
const isServerError = (verb: Verb, { ajx: content }: RawResponse) => {
  // If the app asks for an update, a response without content counts as unreadable, so that the connection is tested.
  if (isAppUpdateRequest(verb)) return false
  return content === noContent
}

/** Returns a description of a server's error for the developers' log. */
const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  // The second field is the message.
  return `error ${error.split('<@>')[1] ?? error}`
}

/**
 * Whether the outcome of a change confirms that it was saved. For some changes, such as those of photos, the code alone
 * doesn't say that.
 */
const isSavedByOutcome = (code: string, outcome: string) => {
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  // The outcome of a switch is its new state.
  const isSwitched = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isSwitched
}

/**
 * Whether the code of a response confirms that a change was saved. `codes` are the accepted codes, beginning with the one
 * for success.
 */
const isSavedByCode = (code: string, outcome: string, codes: readonly string[]) => {
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  return code === codes[0] && !hasChangedNothing
}

/**
 * Whether a response proves that a change was saved, although the response also contains a new change token. Some
 * servers replace the tokens whenever something is saved.
 */
const confirmsSave = ({ verb, options }: AnyRequest, [state, code = '', outcome = '']: string[]) => {
  // An order, for example, only counts as placed once the list of orders shows it.
  if (state !== successState || !isSafeToRepeat(verb)) return false
  const { codes = [successCode], screenToCheck } = options
  // If the screen accepts more than certain codes, the code alone doesn't say whether the change was saved.
  if (!Array.isArray(codes)) return isSavedByOutcome(code, outcome)
  // After publishing an ad, for example, the user should check the list of ads.
  return !screenToCheck && isSavedByCode(code, outcome, codes)
}

/** Returns the result if a change token is new: the app's data is outdated, so the app says so, and loads it again. */
const resultForChangedToken = (changedToken: ChangeToken, isSaved: boolean): Redirect => ({
  status: 'redirected',
  carriedOut: isSaved ? 'yes' : 'maybe',
  reason: changedToken.responseField,
  fallback: () => changedToken.handleChange(screenContext.placement),
})

/**
 * Returns the result of a response that the app can't decrypt. `serversInstallCode` is the code with which the servers
 * have encrypted the response, if they say so.
 */
const resultForUnreadable = (verb: Verb, serversInstallCode?: string): Failure | Redirect => {
  const failure = { status: 'failed', carriedOut: 'maybe', reason: 'unreadable' } as const
  // An order, for example, may have been placed. After a failure, the user can check that.
  if (!isSafeToRepeat(verb)) return failure
  const fallback = fallbackForUnreadableResponse(verb, serversInstallCode)
  return fallback ? { ...failure, status: 'redirected', fallback } : failure
}

// ---- The response's code ----

/**
 * Whether the screen accepts a response with this code. `codes` is a list of codes, 'any', or a function that checks
 * the whole response. By default, the screen accepts only the code for success.
 */
const isExpectedCode = <V extends Verb>(
  verb: V,
  response: ResponseOf<V>,
  codes: RequestOptions<ResponseOf<V>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  // The responses to a few requests have no code that could be wrong.
  if (!verb.hasCode || codes === 'any') return true
  return codes.includes(response.code)
}

/** Logs out of the account. If a change has failed, the next screen says so. */
const leaveAccount = async ({ writes }: Verb) => {
  await runWithLogoutFunctions(({ Logout_compte }) => Logout_compte())
  // Set last, because logging out clears the message.
  if (writes) persistent.flashMessage = 'failed'
}

/** Tells the user that they don't have the right to do this. */
const showMissingRights = ({ writes }: Verb) =>
  import('./showMissingRights').then(message => message.showMissingRightsMessage({ isChangeRefused: writes }))

/**
 * Whether a request may be a sign-in. Sign-ins belong to the family `RD`, or are sent by screens outside the shell's
 * content frame.
 */
const mayBeSignIn = ({ family, writes }: Verb) =>
  !writes && (family === 'RD' || screenContext.placement !== placements.framed)

/** Whether the servers have refused a request because the user lacks a right. */
const isRightMissing = (verb: Verb, code: string) =>
  // In the response to a sign-in, this code can also mean that the user is unknown.
  code === notAllowedCode && !mayBeSignIn(verb)

/** Returns what the app does if the last attempt gets an unexpected code. Undefined stands for the usual fallback. */
const fallbackForUnexpectedCode = ({ verb, options }: AnyRequest) => {
  const isForAppointmentService = verb.family === 'RDcom'
  return options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
}

/** Returns the result of a response whose code the screen doesn't accept. */
const resultForUnexpectedCode = (request: AnyRequest, code: string): Failure | Redirect => {
  const { verb, options } = request
  const carriedOut = carriedOutDespiteError(verb, code)
  // After `writeFailedCode`, the same request may succeed a moment later, so the user can stay in the account.
  const mustLeaveAccount = options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode
  if (mustLeaveAccount) {
    return { status: 'redirected', carriedOut, reason: code, fallback: () => leaveAccount(verb) }
  }
  if (isRightMissing(verb, code)) {
    return { status: 'redirected', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  return { status: 'failed', carriedOut, reason: `code ${code}`, code, fallback: fallbackForUnexpectedCode(request) }
}

// ---- The whole response ----

/** Returns the result of a response with another state than "on". */
const resultForUnexpectedState = ({ verb, options }: AnyRequest, code: string): Failure => {
  const carriedOut = carriedOutDespiteError(verb, code)
  return { status: 'failed', carriedOut, reason: 'refused', fallback: options.unexpectedStateFallback }
}

/**
 * Checks the decrypted fields of a response, and decodes them if the screen can use them. The first field is the state,
 * which says whether the servers have accepted the request. The second is the code, which says what the result is.
 */
const checkFields = <V extends Verb>(
  request: PendingRequest<V>,
  fields: string[],
  rawResponse: RawResponse,
): AttemptResult<ResponseOf<V>> => {
  const { verb, options } = request
  const [state, code] = fields
  if (code === undefined) return { status: 'failed', carriedOut: 'maybe', reason: 'no data' }
  // Some screens display refusals themselves, so they accept any state.
  const isStateExpected = state === successState || options.acceptsAnyState
  if (!isStateExpected) return resultForUnexpectedState(request, code)

  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedCode(verb, response, options.codes)) return resultForUnexpectedCode(request, response.code)
  // The servers can also answer that they have changed nothing.
  const carriedOut = changeOutcome(response) === outcomes.done ? 'yes' : 'no'
  return { status: 'answered', carriedOut, response }
}

/** Decrypts a response, and checks whether the screen can use it. */
const checkContent = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb } = request
  // Stores new tokens even if the content turns out to be unreadable.
  const changedToken = findChangedTokenAndStoreNew(verb.transport, rawResponse)
  const { ajx: encryptedContent = '', CIID: serversInstallCode } = rawResponse
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')

  // A changed token means that the app's data is outdated. So the app loads it again instead of using the response.
  if (changedToken) return resultForChangedToken(changedToken, confirmsSave(request, fields))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, serversInstallCode)
  return checkFields(request, fields, rawResponse)
}

/**
 * Checks the response to one attempt, and decides what happens next: the screen gets the response, the request may be
 * sent again, or a fallback runs. `rawResponse` is null if the server has sent `null`.
 */
export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse | null,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = !rawResponse || Object.keys(rawResponse).length === 0
  if (isEmpty) return { status: 'failed', carriedOut: 'maybe', reason: 'no reply' }
  const hasError = isServerError(request.verb, rawResponse)
  if (hasError) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }
  return checkContent(request, rawResponse)
}
