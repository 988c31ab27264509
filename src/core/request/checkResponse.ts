// Decides what happens after a response: the screen gets it, the request is sent again, or a fallback runs.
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
import { type ChangeToken, checkAndStoreTokens, runWithLogoutFunctions } from './changeTokens'
import { type Fallback, fallbackForUnreadableResponse, isAppUpdateRequest, reopenScreenWithShell } from './fallbacks'
import type { AnyRequest, PendingRequest, RequestOptions } from './requestOptions'
import { isSafeToRepeat } from './retryRules'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether the servers have done what a request asked for. 'maybe' if there was no clear response. */
export type CarriedOut = 'yes' | 'no' | 'maybe'

/** A response that the screen can use. */
export interface Answer<Response> {
  status: 'answered'
  carriedOut: 'yes' | 'no'
  response: Response
}

/** There was no response, or an unexpected one. The request may be sent again. */
export interface Failure {
  status: 'failed'
  carriedOut: 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** The code of the response, if the attempt failed because of this code. */
  unexpectedCode?: string
  /** Usually runs if the request isn't sent again. The screen's own `fallback` takes precedence. */
  afterLastAttempt?: Fallback
}

/** The screen can't use the response, and sending the request again wouldn't help, so a fallback runs instead. */
export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: CarriedOut
  /** For the developers' log. */
  reason?: string
  fallback: Fallback
}

/** The result of sending a request once. */
export type AttemptResult<Response> = Answer<Response> | Failure | NeedsFallback

/**
 * Returns whether a request may have taken effect although the servers report an error. An order, for example, may have
 * been placed before the error occurred, and must not be placed twice.
 */
const carriedOutDespiteError = (verb: Verb, code: string) => {
  const hasDatabaseRefused = code === writeFailedCode
  return hasDatabaseRefused || isSafeToRepeat(verb) ? 'no' : 'maybe'
}

/** Returns how a change ended: one of the `outcomes`. A response without an outcome means that the change is done. */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome

// ---- Errors and changed tokens ----

/** The servers send this instead of encrypted content if there was an error. It is French for "empty". */
const noContent = 'vide'

/**
 * Whether the server reports an error instead of content. False for the request that checks for app updates: its errors
 * count as unreadable responses, so that the app tests the connection.
 */
const isServerError = (verb: Verb, { ajx: content }: RawResponse) => content === noContent && !isAppUpdateRequest(verb)

/**
 * Returns a description of a server's error for the developers' log: usually the second field of the decrypted error.
 */
const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

/**
 * Whether the outcome of a change says that it was saved. The outcome is "on" for a saved photo, for example, or the
 * new state, "y" or "n", for a changed switch.
 */
const isSavedByOutcome = (code: string, outcome: string) => {
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  const isNewStateOfSwitch = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isNewStateOfSwitch
}

/**
 * Whether a change was saved: the response has the code for success, and its outcome doesn't say that nothing has
 * changed.
 */
const isSavedByCode = (code: string, outcome: string, codeForSuccess?: string) => {
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  return code === codeForSuccess && !hasChangedNothing
}

/**
 * Whether a response proves that a change was saved. Orders and new ads don't count, even if the servers report
 * success: the user has to check them on the screen that lists them (`screenToCheck`). If the screen doesn't expect
 * certain `codes`, as for photos, the outcome decides.
 */
const confirmsSave = ({ verb, options }: AnyRequest, [state, code = '', outcome = '']: string[]) => {
  if (state !== successState || !isSafeToRepeat(verb)) return false
  const { codes = [successCode], screenToCheck } = options
  const expectsCertainCodes = Array.isArray(codes)
  if (!expectsCertainCodes) return isSavedByOutcome(code, outcome)
  return !screenToCheck && isSavedByCode(code, outcome, codes[0])
}

/**
 * Returns the result of a response that says that the app's data is outdated, for example because the user's rights
 * have changed. The app tells the user, and opens the screen where they can continue. `isSaved` is true if the
 * response also proves that the user's own change was saved. For requests for data, it has no effect.
 */
const resultForOutdatedData = (changedToken: ChangeToken, isSaved: boolean): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: isSaved ? 'yes' : 'maybe',
  reason: changedToken.responseField,
  fallback: () => changedToken.handleChange(screenContext.placement),
})

/**
 * Decides what happens after a response that the app can't decrypt. Usually, the app must be updated, or the connection
 * is faulty, so a function (`fallback`) finds out which. Requests that are unsafe to repeat, such as orders, count as
 * failed instead, so that the user can check them.
 */
const resultForUnreadable = (verb: Verb, serversInstallCode?: string): Failure | NeedsFallback => {
  const fallback = isSafeToRepeat(verb) ? fallbackForUnreadableResponse(verb, serversInstallCode) : undefined
  return fallback
    ? { status: 'needsFallback', carriedOut: 'maybe', reason: 'unreadable', fallback }
    : { status: 'failed', carriedOut: 'maybe', reason: 'unreadable' }
}

// ---- The response's code ----

/**
 * Whether the screen accepts this response. `codes` is a list of accepted response codes, 'any', or a function that
 * checks the whole response. A list is ignored if the responses to this request have no code.
 */
const isExpectedResponse = <V extends Verb>(
  verb: V,
  response: ResponseOf<V>,
  codes: RequestOptions<ResponseOf<V>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  const acceptsEveryCode = codes === 'any' || !verb.hasCode
  return acceptsEveryCode || codes.includes(response.code)
}

/**
 * Logs out of the account. If a change has failed, the next screen tells the user. This message is stored last, because
 * logging out deletes earlier messages.
 */
const leaveAccount = async ({ writes }: Verb) => {
  await runWithLogoutFunctions(({ Logout_compte }) => Logout_compte())
  if (writes) persistent.flashMessage = 'failed'
}

/** Tells the user that they don't have the right to do this. */
const showMissingRights = ({ writes = false }: Verb) =>
  import('./showMissingRights').then(message => message.showMissingRightsMessage({ isChangeRefused: writes }))

/**
 * Whether a request may be a sign-in. Sign-ins belong to the family `RD`, or are sent by screens outside the shell's
 * content frame.
 */
const mayBeSignIn = ({ family, writes }: Verb) =>
  !writes && (family === 'RD' || screenContext.placement !== placements.framed)

/**
 * Whether the servers have refused a request because the user lacks a right. In the response to a sign-in, the same
 * code can also mean that the user is unknown.
 */
const isRightMissing = (verb: Verb, code: string) => code === notAllowedCode && !mayBeSignIn(verb)

/**
 * Whether an unexpected code means that the user has to leave the account. False if the database has refused a change,
 * because the same request may succeed a moment later.
 */
const mustLeaveAccount = (options: RequestOptions<never>, code: string) =>
  options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode

/** Returns what the app does if the last attempt gets an unexpected code. Undefined stands for the usual fallback. */
const actionAfterLastAttempt = ({ verb, options }: AnyRequest) => {
  const isForAppointmentService = verb.family === 'RDcom'
  return options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
}

/**
 * Decides what happens after a response whose code the screen doesn't accept. If the user has to leave the account, or
 * lacks a right, `fallback` runs at once, and the request isn't sent again. Otherwise, it may be sent again, and
 * `afterLastAttempt` only runs if this was the last attempt.
 */
const resultForUnexpectedCode = (request: AnyRequest, code: string): Failure | NeedsFallback => {
  const { verb, options } = request
  const carriedOut = carriedOutDespiteError(verb, code)
  if (mustLeaveAccount(options, code)) {
    return { status: 'needsFallback', carriedOut, reason: code, fallback: () => leaveAccount(verb) }
  }
  if (isRightMissing(verb, code)) {
    return { status: 'needsFallback', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  const afterLastAttempt = actionAfterLastAttempt(request)
  return { status: 'failed', carriedOut, reason: `code ${code}`, unexpectedCode: code, afterLastAttempt }
}

// ---- The whole response ----

/**
 * Returns the failure for a response whose state isn't "on", which means that the servers report a refusal or an error.
 */
const resultForUnexpectedState = ({ verb, options }: AnyRequest, [, code = '']: string[]): Failure => {
  const carriedOut = carriedOutDespiteError(verb, code)
  return { status: 'failed', carriedOut, reason: 'refused', afterLastAttempt: options.unexpectedStateFallback }
}

/**
 * Returns the result of a readable response. The response's first field is the state: "on" if the servers have accepted
 * the request. The other fields are the code and the values, which `decodeResponse` reads.
 */
const resultForReadable = <V extends Verb>(
  request: PendingRequest<V>,
  fields: string[],
  rawResponse: RawResponse,
): AttemptResult<ResponseOf<V>> => {
  const { verb, options } = request
  if (fields.length < 2) return { status: 'failed', carriedOut: 'maybe', reason: 'no data' }
  const isStateAccepted = fields[0] === successState || options.acceptsAnyState
  if (!isStateAccepted) return resultForUnexpectedState(request, fields)
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedResponse(verb, response, options.codes)) return resultForUnexpectedCode(request, response.code)
  const isDone = changeOutcome(response) === outcomes.done
  return { status: 'answered', carriedOut: isDone ? 'yes' : 'no', response }
}

/**
 * Decrypts the content of a response, and returns the result. If the response also says that the app's data is outdated
 * (`changedToken`), the screen doesn't get the content: the app only checks whether a change was saved, and then loads
 * its data again. During an installation or a sign-in, new tokens are stored first, even if the content is unreadable.
 */
const checkContent = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb } = request
  const changedToken = checkAndStoreTokens(verb.transport, rawResponse)
  const { ajx: encryptedContent = '', CIID: serversInstallCode } = rawResponse
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')
  if (changedToken) return resultForOutdatedData(changedToken, confirmsSave(request, fields))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, serversInstallCode)
  return resultForReadable(request, fields, rawResponse)
}

/**
 * Returns the result of an attempt that got a response. After an empty response, the servers may have processed the
 * request. After an error, they haven't.
 */
export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = Object.keys(rawResponse).length === 0
  if (isEmpty) return { status: 'failed', carriedOut: 'maybe', reason: 'no reply' }
  const hasError = isServerError(request.verb, rawResponse)
  if (hasError) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }
  return checkContent(request, rawResponse)
}
