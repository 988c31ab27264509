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
  /** The screen gets no response. Instead, `openNext` opens another screen or shows a message. */
  | { status: 'redirected'; carriedOut: CarriedOut; reason?: string; openNext: () => unknown }

/** The responses that a screen accepts, and what happens after any other one. */
export interface ExpectedResponse<Response = unknown> {
  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /** True to accept every state. The state is the field before the code, and usually has to be "on". */
  acceptsAnyState?: boolean
  /** What the app does after a code that isn't accepted. By default, it repeats the request. */
  unexpectedCodeAction?: 'leaveAccount'
  /** Runs after the last attempt if it failed because of the response's code. */
  unexpectedCodeFallback?: Fallback
  /** Runs after the last attempt if it failed because of the response's state. */
  unexpectedStateFallback?: Fallback
  /** The screen where the user can check whether a write was saved. Not needed if any screen will do. */
  screenToCheck?: ScreenName
}

/**
 * Whether a request may be sent again although the servers may have carried it out. False for an order, for example,
 * which would be placed twice.
 */
export const isSafeToRepeat = ({ retry }: Verb): boolean => retry !== 'ifNotCarriedOut'

/**
 * Returns whether a request counts as carried out although the servers report that it has failed. 'no' lets the app
 * send the request again.
 */
const carriedOutDespiteFailure = (verb: Verb, code: string) => {
  // The database has refused to save anything.
  if (code === writeFailedCode) return 'no'
  // Sending most requests again does no harm, even if they were carried out. But an order, for example, may have been
  // placed before something else has failed, and must not be placed twice.
  return isSafeToRepeat(verb) ? 'no' : 'unknown'
}

/** Returns how a write ended: one of the `outcomes`. */
export const changeOutcomeFromResponse = ({
  code,
  outcome = outcomes.done,
}: {
  code: string
  outcome?: unknown
}): unknown => (code === writeFailedCode ? outcomes.refused : outcome)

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
 * Whether the outcome of a write confirms that it was saved. For some writes, such as those for photos, the code alone
 * doesn't say that.
 */
const isSavedByOutcome = (code: string, outcome: string) => {
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  // The outcome of a switch is its new state.
  const isSwitched = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isSwitched
}

/**
 * Whether a response confirms that a write was saved, although one of its tokens has changed. Such a response is
 * otherwise ignored. But some servers change the tokens whenever something is saved.
 */
const confirmsSave = (
  verb: Verb,
  [state, code = '', outcome = '']: string[],
  { codes = [successCode], screenToCheck }: ExpectedResponse<never>,
) => {
  if (state !== successState) return false
  // An order, for example, only counts as placed once the list of orders shows it.
  if (!isSafeToRepeat(verb)) return false
  // Without a list of codes, the code alone doesn't say whether the write was saved.
  if (!Array.isArray(codes)) return isSavedByOutcome(code, outcome)
  // After publishing an ad, for example, the user should check the list of ads.
  if (screenToCheck) return false
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  return code === codes[0] && !hasChangedNothing
}

/**
 * Returns the result if a token has changed: the app's data is outdated, so a message says so, and the app reloads it.
 */
const resultForChangedToken = (changedToken: ChangeToken, isSaved: boolean): AttemptResult<never> => ({
  status: 'redirected',
  carriedOut: isSaved ? 'yes' : 'unknown',
  reason: changedToken.responseField,
  openNext: () => changedToken.handleChange(screenContext.placement),
})

/**
 * Decides what follows a response that the app can't decrypt. Usually, a screen opens that tells the user why.
 * Otherwise, the request counts as failed, and may be repeated. `expectedVersionId` is the release of the app for which
 * the servers have encrypted the response, if they say so.
 */
const resultForUnreadable = (verb: Verb, expectedVersionId?: string): AttemptResult<never> => {
  const failure = { status: 'failed', carriedOut: 'unknown', reason: 'unreadable' } as const
  // An order, for example, may have been placed. After this failure, the user can check that.
  if (!isSafeToRepeat(verb)) return failure
  const openNext = actionAfterUnreadableResponse(verb, expectedVersionId)
  // Without a screen to open, the response was only damaged on its way, so another attempt may succeed.
  return openNext ? { ...failure, status: 'redirected', openNext } : failure
}

// ---- The response's code ----

/**
 * Whether the screen accepts a response with this code. `codes` is a list of codes, 'any', or a function that checks
 * the whole response. By default, the screen accepts only the code for success.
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
  // In the response to a sign-in, the same code may mean that the user is unknown. Sign-ins belong to the family `RD`,
  // or are sent by screens outside the shell's content frame.
  const isInContentFrame = screenContext.placement === placements.framed
  return isInContentFrame && family !== 'RD'
}

/**
 * Decides what follows a response whose code the screen doesn't accept. Usually, the request counts as failed, and is
 * sent again. But the app leaves the account if the screen asks for that, and shows a message if the user lacks a
 * right.
 */
const resultForUnexpectedCode = (
  verb: Verb,
  code: string,
  { unexpectedCodeAction, unexpectedCodeFallback }: ExpectedResponse<never>,
): AttemptResult<never> => {
  const carriedOut = carriedOutDespiteFailure(verb, code)
  // After this code, the same request may succeed a moment later. So the app repeats it instead of leaving the account.
  const maySucceedLater = code === writeFailedCode
  if (unexpectedCodeAction === 'leaveAccount' && !maySucceedLater) {
    return { status: 'redirected', carriedOut, reason: code, openNext: () => leaveAccount(verb) }
  }
  if (isRightMissing(verb, code)) {
    const openNext = async () => (await import('./showMissingRights')).showMissingRightsMessage(verb)
    return { status: 'redirected', carriedOut: 'no', reason: code, openNext }
  }
  // The family `RDcom` are the requests to the appointment service. If all attempts fail, the shell opens this screen
  // again.
  const defaultFallback = verb.family === 'RDcom' ? reloadAppAndScreen : undefined
  const fallback = unexpectedCodeFallback ?? defaultFallback
  return { status: 'failed', carriedOut, reason: `code ${code}`, code, fallback }
}

// ---- The whole response ----

/**
 * Checks the decrypted fields of a response, and decodes them if the screen can use them. The first field is the state,
 * which says whether the servers have accepted the request. The second is the code, which says what the result is.
 */
const checkFields = <V extends Verb>(
  verb: V,
  fields: string[],
  rawResponse: RawResponse,
  expected: ExpectedResponse<ResponseOf<V>>,
): AttemptResult<ResponseOf<V>> => {
  if (fields.length < 2) return { status: 'failed', carriedOut: 'unknown', reason: 'no data' }
  const [state, code = ''] = fields
  // Some screens display refusals themselves, so they accept any state.
  const isStateExpected = state === successState || expected.acceptsAnyState
  if (!isStateExpected) {
    const carriedOut = carriedOutDespiteFailure(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', fallback: expected.unexpectedStateFallback }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedCode(verb, response, expected.codes)) return resultForUnexpectedCode(verb, response.code, expected)
  // The servers can also answer that they have changed nothing.
  const carriedOut = changeOutcomeFromResponse(response) === outcomes.done ? 'yes' : 'no'
  return { status: 'answered', carriedOut, response }
}

/**
 * Checks the response to one attempt, and decides what happens next: the screen gets the response, the request may be
 * sent again, or another screen opens. `rawResponse` is null if the server has sent nothing.
 */
export const checkResponse = async <V extends Verb>(
  verb: V,
  rawResponse: RawResponse | null,
  expected: ExpectedResponse<ResponseOf<V>>,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = !rawResponse || Object.keys(rawResponse).length === 0
  if (isEmpty) return { status: 'failed', carriedOut: 'unknown', reason: 'no reply' }
  if (isServerError(verb, rawResponse)) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }

  // Stores new tokens even if the content turns out to be unreadable.
  const changedToken = findChangedTokenAndStoreNew(verb.transport, rawResponse)
  const { ajx: encryptedContent = '', CIID: expectedVersionId } = rawResponse
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')

  // A changed token means that the app's data is outdated. So the app loads it again instead of using the response.
  if (changedToken) return resultForChangedToken(changedToken, confirmsSave(verb, fields, expected))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, expectedVersionId)
  return checkFields(verb, fields, rawResponse, expected)
}
