// Decides what happens after a response: the screen gets it, the request is sent again, or a fallback runs.
import { releaseSettings } from '../constants'
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import { checkDecryption, decrypt, decryptResponse, unreadableData } from '../wire/envelope'
import { changedCode, notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import { decodeResponse, type ResponseOf, responsePassphrase, type Verb } from '../wire/verb'
import { type ChangeToken, checkAndStoreTokens, runWithLogoutFunctions } from './changeTokens'
import { type Fallback, fallbackForUnreadableResponse, isAppUpdateRequest, reopenScreenWithShell } from './fallbacks'
import type { AnyRequest, PendingRequest, RequestOptions } from './requestOptions'
import { mustUserCheck } from './retryRules'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether the servers have done what a request asked for. 'maybe' if there was no clear response. */
export type CarriedOut = 'yes' | 'no' | 'maybe'

/** A response that the screen accepts. */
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
  /** The response's code, if the attempt failed because the screen doesn't accept this code. */
  unexpectedCode?: string
  /** What the app usually does if this was the last attempt. The screen's own `fallback` takes precedence. */
  afterLastAttempt?: Fallback
}

/** The screen gets no response, and the request isn't sent again. The app opens another screen, for example (`fallback`). */
export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: CarriedOut
  /** For the developers' log. */
  reason?: string
  fallback: Fallback
}

/** The result of one attempt to send a request. */
export type AttemptResult<Response> = Answer<Response> | Failure | NeedsFallback

/** Returns whether a request counts as carried out although the servers report an error: 'maybe' or 'no'. */
const carriedOutDespiteError = (verb: Verb, code: string) => {
  const hasDatabaseRefused = code === writeFailedCode
  // An order, for example, may have been placed before the error occurred, and must not be placed twice, so the user has
  // to check it. All other requests count as not carried out, because the app can simply send them again.
  return mustUserCheck(verb) && !hasDatabaseRefused ? 'maybe' : 'no'
}

/** Returns how a change ended: one of the `outcomes`. A response without an outcome means that the change is done. */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome

// ---- Errors and changed tokens ----

/** The servers send this instead of encrypted content if there was an error. It is French for "empty". */
const noContent = 'vide'

/**
 * Whether the server reports an error instead of content. Always false when the app checks for updates: it then treats
 * the error as an unreadable response, and tests the connection.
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

/** Whether the outcome of a change says that it was saved. */
const isSavedByOutcome = (code: string, outcome: string) => {
  // The outcome of a saved photo, for example, is "on".
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  // The outcome of a changed switch is its new state: "y" or "n".
  const isNewStateOfSwitch = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isNewStateOfSwitch
}

/**
 * Whether the response to a change has the code for success. False if its outcome says that the servers refused the
 * change, or that there was nothing to change.
 */
const isSavedByCode = (code: string, outcome: string, codeForSuccess?: string) => {
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  return code === codeForSuccess && !hasChangedNothing
}

/**
 * Whether a response is enough to know that a change was saved. If not, the user has to check the change. Only called if
 * the screen doesn't get the response, because the app's data is outdated.
 */
const confirmsSave = ({ verb, options }: AnyRequest, [state, code = '', outcome = '']: string[]) => {
  // The user has to check an order or a new ad, for example, even if the servers report success.
  if (state !== successState || mustUserCheck(verb)) return false
  const { codes = [successCode], screenToCheck } = options
  const expectsCertainCodes = Array.isArray(codes)
  // For a photo, for example, `codes` isn't a list, so the outcome has to say that it was saved.
  if (!expectsCertainCodes) return isSavedByOutcome(code, outcome)
  // If there is a screen where the user can check the change, they have to check it there.
  if (screenToCheck) return false
  // The list of accepted codes begins with the code for success.
  return isSavedByCode(code, outcome, codes[0])
}

/**
 * Returns the result of a response that says that the app's data is outdated, for example because the user's rights
 * have changed. `isSaved` says whether the response also proves that the user's own change was saved. It is ignored for
 * requests for data.
 */
const resultForOutdatedData = (changedToken: ChangeToken, isSaved: boolean): NeedsFallback => ({
  status: 'needsFallback',
  carriedOut: isSaved ? 'yes' : 'maybe',
  reason: changedToken.responseField,
  // Tells the user what has changed, and opens the screen where they can continue.
  fallback: () => changedToken.handleChange(screenContext.placement),
})

/** Decides what happens after a response that the app can't decrypt. */
const resultForUnreadable = (verb: Verb, serversInstallCode?: string): Failure | NeedsFallback => {
  const failure: Failure = { status: 'failed', carriedOut: 'maybe', reason: 'unreadable' }
  // After an order, for example, the app opens the screen where the user can check it.
  if (mustUserCheck(verb)) return failure
  // Usually, the app finds out whether it must be updated or the connection is faulty. During an installation, it may
  // send the request again instead (undefined).
  const fallback = fallbackForUnreadableResponse(verb, serversInstallCode)
  return fallback ? { ...failure, status: 'needsFallback', fallback } : failure
}

// ---- The response's code ----

/**
 * Whether the screen accepts this response. `codes` is a list of accepted response codes, 'any', or a function that
 * checks the whole response.
 */
const isExpectedResponse = <V extends Verb>(
  verb: V,
  response: ResponseOf<V>,
  codes: RequestOptions<ResponseOf<V>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  // The responses to a few requests have no code that could be checked.
  const acceptsEveryCode = codes === 'any' || !verb.hasCode
  return acceptsEveryCode || codes.includes(response.code)
}

/**
 * Leaves the account, but keeps the user signed in. If the request was a change, the next screen says that the change has
 * failed.
 */
const leaveAccount = async ({ writes }: Verb) => {
  await runWithLogoutFunctions(({ Logout_compte }) => Logout_compte())
  // Store this message last, because leaving the account deletes earlier messages.
  if (writes) persistent.flashMessage = 'failed'
}

/** Tells the user that they don't have permission to do this. */
const showMissingRights = ({ writes = false }: Verb) =>
  import('./showMissingRights').then(message => message.showMissingRightsMessage({ isChangeRefused: writes }))

/**
 * Whether a request may be a sign-in: a request for data that belongs to the family `RD`, or comes from a screen outside
 * the shell's content frame.
 */
const mayBeSignIn = ({ family, writes }: Verb) =>
  !writes && (family === 'RD' || screenContext.placement !== placements.framed)

/**
 * Whether the servers have refused a request because the user doesn't have permission. False for sign-ins, after which
 * the same code can also mean that the user is unknown.
 */
const isRightMissing = (verb: Verb, code: string) => code === notAllowedCode && !mayBeSignIn(verb)

/**
 * Whether an unexpected code means that the user has to leave the account. False if the database has refused a change,
 * because the same request may succeed a moment later.
 */
const mustLeaveAccount = (options: RequestOptions<never>, code: string) =>
  options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode

/**
 * Returns what the app does if the last attempt gets an unexpected code. Undefined stands for the default, which is
 * usually to test the connection.
 */
const actionAfterLastAttempt = ({ verb, options }: AnyRequest) => {
  const isForAppointmentService = verb.family === 'RDcom'
  return options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
}

/** Decides what happens after a response whose code the screen doesn't accept. */
const resultForUnexpectedCode = (request: AnyRequest, code: string): Failure | NeedsFallback => {
  const { verb, options } = request
  const carriedOut = carriedOutDespiteError(verb, code)
  // In these two cases, the request isn't sent again, and `fallback` runs at once.
  if (mustLeaveAccount(options, code)) {
    return { status: 'needsFallback', carriedOut, reason: code, fallback: () => leaveAccount(verb) }
  }
  if (isRightMissing(verb, code)) {
    // Without the permission, the servers haven't saved anything.
    return { status: 'needsFallback', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  // Otherwise, the request may be sent again. `afterLastAttempt` only runs if this was the last attempt.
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

/** Returns the result of a response that the app could decrypt. `fields` is its decrypted content. */
const resultForReadable = <V extends Verb>(
  request: PendingRequest<V>,
  fields: string[],
  rawResponse: RawResponse,
): AttemptResult<ResponseOf<V>> => {
  const { verb, options } = request
  if (fields.length < 2) return { status: 'failed', carriedOut: 'maybe', reason: 'no data' }
  // The first field is the state. It is "on" if the servers have accepted the request.
  const isStateAccepted = fields[0] === successState || options.acceptsAnyState
  if (!isStateAccepted) return resultForUnexpectedState(request, fields)
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedResponse(verb, response, options.codes)) return resultForUnexpectedCode(request, response.code)
  // This only matters for changes. It is ignored for requests for data.
  const isDone = changeOutcome(response) === outcomes.done
  return { status: 'answered', carriedOut: isDone ? 'yes' : 'no', response }
}

/**
 * Decrypts the content of a response, and returns the result. The screen only gets the content if it is readable, and if
 * the app's data is up to date.
 */
const checkContent = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb } = request
  // The servers replace a token when its data has changed, so a changed token means that the app's data is outdated.
  // During an installation or a sign-in, this also stores new tokens, even if the content turns out to be unreadable.
  const changedToken = checkAndStoreTokens(verb.transport, rawResponse)
  const { ajx: encryptedContent = '', CIID: serversInstallCode } = rawResponse
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')
  // The screen doesn't get the content, so only check whether a change was saved.
  if (changedToken) return resultForOutdatedData(changedToken, confirmsSave(request, fields))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, serversInstallCode)
  return resultForReadable(request, fields, rawResponse)
}

/** Returns the result of an attempt that got a response. */
export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = Object.keys(rawResponse).length === 0
  // The servers may have processed the request, although they sent no content.
  if (isEmpty) return { status: 'failed', carriedOut: 'maybe', reason: 'no reply' }
  const hasError = isServerError(request.verb, rawResponse)
  // If the servers report an error instead of content, they certainly haven't processed the request.
  if (hasError) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }
  return checkContent(request, rawResponse)
}
