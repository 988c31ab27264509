// Checks the response to a request: the screen gets it, or the request failed and may be repeated, or another screen
// takes over.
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
import type { ScreenName } from '../wire/screenNames'
import { decodeResponse, type ResponseOf, responsePassphrase, type Verb } from '../wire/verb'
import { type ChangeToken, findChangedTokenAndStoreNew, runWithLogoutFunctions } from './changeTokens'
import { actionAfterUnreadableResponse, type Fallback, isAppUpdateRequest, reloadAppAndScreen } from './fallbacks'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether the servers have carried out a request. It's unknown if there was no clear response. */
export type CarriedOut = 'yes' | 'no' | 'unknown'

/** The result of sending a request once. */
export type AttemptResult<Response> =
  | { status: 'answered'; carriedOut: 'yes' | 'no'; response: Response }
  /** There was no response, or not the expected one. `fallback` runs if this was the last attempt. */
  | { status: 'failed'; carriedOut: 'no' | 'unknown'; reason: string; code?: string; fallback?: Fallback }
  /** Another screen or a message takes over. */
  | { status: 'redirected'; carriedOut: CarriedOut; code?: string; openNext: () => unknown }

/** The responses that a screen accepts, and what happens after any other one. */
export interface ExpectedResponse<Response = unknown> {
  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /** True to accept every state. The state is the field before the code, and usually has to be "on". */
  anyState?: boolean
  /** Leaves the account after any other code. By default, the request is repeated. */
  otherCode?: 'leaveAccount'
  /** Runs after the last attempt if it failed because of the response's code. */
  codeFallback?: Fallback
  /** Runs after the last attempt if it failed because of the response's state. */
  stateFallback?: Fallback
  /** The screen where the user can check whether a write was saved. Not needed if any screen will do. */
  screenToCheck?: ScreenName
}

/**
 * Whether a request may be sent again although the servers may have carried it out. False for an order, for example,
 * which would be placed twice.
 */
export const isSafeToRepeat = ({ retry }: Verb): boolean => retry !== 'ifNotCarriedOut'

/**
 * Returns whether a request may have been carried out although the servers report a failure. 'no' allows the app to
 * send the request again. After 'unknown', the user first has to check what was saved.
 */
const carriedOutAfterFailure = (verb: Verb, code: string) => {
  // Sending such a request again does no harm, even if it was carried out.
  if (isSafeToRepeat(verb)) return 'no'
  // An order, for example, may have been placed, unless the database has refused to save it.
  return code === writeFailedCode ? 'no' : 'unknown'
}

/** Returns how a write ended: one of the `outcomes`. */
export const changeOutcomeFromResponse = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }) =>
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
 * Whether a response confirms that a write was saved although one of its tokens has changed. Such a response is usually
 * ignored, but some servers change the tokens whenever something is saved.
 */
const confirmsSave = (
  verb: Verb,
  [state, code = '', outcome = '']: string[],
  { codes = [successCode], screenToCheck }: ExpectedResponse<never>,
) => {
  if (state !== successState) return false
  // An order, for example, stays in the cart until the list of orders shows it.
  if (!isSafeToRepeat(verb)) return false
  if (Array.isArray(codes)) {
    // After publishing an ad, for example, the user should check the list of ads.
    if (screenToCheck) return false
    const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    return code === codes[0] && !hasChangedNothing
  }
  // For some requests, such as those for photos, the code isn't enough. Their outcome has to be "on", or the new state
  // of a switch: "y" or "n".
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  const isSwitched = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isSwitched
}

/**
 * Returns the result if a token has changed: the app's data is outdated, so a message says so, and the app reloads it.
 */
const resultForChangedToken = (changedToken: ChangeToken, isSaved: boolean): AttemptResult<never> => ({
  status: 'redirected',
  carriedOut: isSaved ? 'yes' : 'unknown',
  code: changedToken.responseField,
  openNext: () => changedToken.handleChange(screenContext.placement),
})

/**
 * Decides what follows a response that the app can't decrypt: either a screen that says why, or another attempt.
 * `expectedInstallCode` identifies the release for which the servers encrypt, if the response names it.
 */
const resultForUnreadable = (verb: Verb, expectedInstallCode?: string): AttemptResult<never> => {
  // A request that isn't safe to repeat, such as an order, may have been carried out. The status 'failed' then leads to the
  // screen where the user can check that.
  const openNext = isSafeToRepeat(verb) ? actionAfterUnreadableResponse(verb, expectedInstallCode) : undefined
  if (!openNext) return { status: 'failed', carriedOut: 'unknown', reason: 'unreadable' }
  return { status: 'redirected', carriedOut: 'unknown', code: 'unreadable', openNext }
}

// ---- The response's code ----

/**
 * Whether the screen accepts a response with this code. `codes` is a list of codes, 'any', or a function that checks the
 * whole response. By default, the screen accepts only the code for success.
 */
const isExpectedCode = <V extends Verb>(
  verb: V,
  response: ResponseOf<V>,
  codes: ExpectedResponse<ResponseOf<V>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  // The responses to a few requests have no code that could be wrong.
  if (!verb.hasCode || codes === 'any') return true
  return codes.includes(response.code)
}

/** Logs out of the account, and tells the user if a write has failed. */
const leaveAccount = async ({ writes }: Verb) => {
  await runWithLogoutFunctions(({ Logout_compte }) => Logout_compte())
  // Set last, because logging out clears the message.
  if (writes) persistent.flashMessage = 'failed'
}

/** Whether the servers have refused a request because the user doesn't have the right to do this. */
const isRightMissing = ({ family, writes }: Verb, code: string) => {
  if (code !== notAllowedCode) return false
  if (writes) return true
  // In the response to a sign-in, the same code may mean that the user is unknown. Users sign in outside the shell, or
  // by a request of the family `RD`.
  const mayBeSignIn = screenContext.placement !== placements.framed || family === 'RD'
  return !mayBeSignIn
}

/**
 * Decides what follows a response whose code the screen doesn't accept: the app leaves the account, tells the user that
 * they lack a right, or repeats the request.
 */
const resultForUnexpectedCode = (
  verb: Verb,
  code: string,
  { otherCode, codeFallback }: ExpectedResponse<never>,
): AttemptResult<never> => {
  const carriedOut = carriedOutAfterFailure(verb, code)
  const mustLeaveAccount = otherCode === 'leaveAccount' && code !== writeFailedCode
  if (mustLeaveAccount) return { status: 'redirected', carriedOut, code, openNext: () => leaveAccount(verb) }
  if (isRightMissing(verb, code)) {
    const openNext = async () => (await import('./showMissingRights')).showMissingRightsMessage(verb)
    return { status: 'redirected', carriedOut: 'no', code, openNext }
  }
  // The family `RDcom` are the requests to the appointment service. If they fail, the shell opens this screen again.
  const defaultFallback = verb.family === 'RDcom' ? reloadAppAndScreen : undefined
  return { status: 'failed', carriedOut, reason: `code ${code}`, code, fallback: codeFallback ?? defaultFallback }
}

// ---- The whole response ----

/**
 * Checks the decrypted fields of a response. The first field is the state, which says whether the servers have accepted
 * the request. The second is the code, which says what came of it.
 */
const checkFields = <V extends Verb>(
  verb: V,
  fields: string[],
  rawResponse: RawResponse,
  expected: ExpectedResponse<ResponseOf<V>>,
): AttemptResult<ResponseOf<V>> => {
  const [state, code = ''] = fields
  if (fields.length < 2) return { status: 'failed', carriedOut: 'unknown', reason: 'no data' }
  const isStateExpected = state === successState || expected.anyState
  if (!isStateExpected) {
    const carriedOut = carriedOutAfterFailure(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', fallback: expected.stateFallback }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedCode(verb, response, expected.codes)) return resultForUnexpectedCode(verb, response.code, expected)
  const carriedOut = changeOutcomeFromResponse(response) === outcomes.done ? 'yes' : 'no'
  return { status: 'answered', carriedOut, response }
}

/**
 * Checks the response to one attempt: the screen gets it, or the attempt has failed, or something else takes over from
 * the screen. The response is null if the server has sent nothing.
 */
export const checkResponse = async <V extends Verb>(
  verb: V,
  rawResponse: RawResponse | null,
  expected: ExpectedResponse<ResponseOf<V>>,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = !rawResponse || Object.keys(rawResponse).length === 0
  if (isEmpty) return { status: 'failed', carriedOut: 'unknown', reason: 'no reply' }
  if (isServerError(verb, rawResponse)) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }

  // Checked before the content is decrypted, because this also stores new tokens, which the app needs in any case.
  const changedToken = findChangedTokenAndStoreNew(verb.transport, rawResponse)
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), rawResponse.ajx ?? '')
  const fields = content.split('<@>')
  if (changedToken) return resultForChangedToken(changedToken, confirmsSave(verb, fields, expected))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, rawResponse.CIID)
  return checkFields(verb, fields, rawResponse, expected)
}
