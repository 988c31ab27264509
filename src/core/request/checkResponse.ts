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
import { passphraseOf, type ResponseOf, readResponse, type Verb } from '../wire/verb'
import { type ChangeToken, checkAndStoreTokens, importLogouts } from './changeTokens'
import { type Fallback, fallbackForUnreadable, openShellOnce } from './fallbacks'
import { placements, screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** Whether the servers have carried out a request. Without a clear response, nobody knows. */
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

/** Whether a request can be repeated although it may have been carried out. An order, for example, can't. */
export const isSafeToRepeat = ({ retry }: Verb) => retry !== 'ifNotCarriedOut'

/**
 * Whether the servers have carried out a request in spite of an unexpected response. That only matters for requests
 * that can't be repeated.
 */
const carriedOutDespite = (verb: Verb, code: string) =>
  isSafeToRepeat(verb) || code === writeFailedCode ? 'no' : 'unknown'

/** Returns how a write ended: one of the `outcomes`. */
export const outcomeOf = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }) =>
  code === writeFailedCode ? outcomes.refused : outcome

// ---- Errors and changed tokens ----

/** Whether the server reports an error instead of content. The request for updates treats it as unreadable content. */
const isServerError = ({ transport }: Verb, { ajx }: RawResponse) => ajx === 'vide' && transport.passphrase !== 'update'

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

/**
 * Whether a response with a changed token confirms that a write was saved. Some servers change the tokens with every
 * save, so the rest of the response still counts.
 */
const confirmsSave = (
  verb: Verb,
  [state, code = '', outcome = '']: string[],
  { codes = [successCode], screenToCheck }: ExpectedResponse<never>,
) => {
  // An order, for example, stays in the cart until the list of orders shows it.
  if (state !== successState || !isSafeToRepeat(verb)) return false
  if (Array.isArray(codes)) {
    const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    // If there is a screen to check, the user should do so, for example after publishing an ad.
    return code === codes[0] && !hasChangedNothing && !screenToCheck
  }
  // If more than the code counts, as for photos, only "on" or the new state of a switch confirms the save.
  const isDone = code === successCode && outcome.toLowerCase() === outcomes.done
  const isSwitched = code === changedCode && /^[yn]$/i.test(outcome)
  return isDone || isSwitched
}

/** The app's data is outdated, so the app loads it again. */
const resultForChangedToken = (changedToken: ChangeToken, isSaved: boolean): AttemptResult<never> => ({
  status: 'redirected',
  carriedOut: isSaved ? 'yes' : 'unknown',
  code: changedToken.responseField,
  openNext: () => changedToken.handleChange(screenContext.placement),
})

/** An unreadable response means that the connection is broken or the app is outdated. */
const resultForUnreadable = (verb: Verb, installCode?: string): AttemptResult<never> => {
  // An order may have been placed, so the user has to check that first.
  const openNext = isSafeToRepeat(verb) ? fallbackForUnreadable(verb, installCode) : undefined
  if (!openNext) return { status: 'failed', carriedOut: 'unknown', reason: 'unreadable' }
  return { status: 'redirected', carriedOut: 'unknown', code: 'unreadable', openNext }
}

// ---- The response's code ----

const isExpectedCode = <V extends Verb>(
  verb: V,
  response: ResponseOf<V>,
  codes: ExpectedResponse<ResponseOf<V>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  return !verb.hasCode || codes === 'any' || codes.includes(response.code)
}

/** Logs out of the account, and tells the user if a write has failed. */
const leaveAccount = async ({ writes }: Verb) => {
  await importLogouts(({ Logout_compte }) => Logout_compte())
  // Set last, because logging out clears the message.
  if (writes) persistent.flashMessage = 'failed'
}

const isRightMissing = ({ family, writes }: Verb, code: string) => {
  if (code !== notAllowedCode) return false
  // In the response to a sign-in, the same code may mean that the user is unknown.
  const isSignIn = screenContext.placement !== placements.framed || family === 'RD'
  return writes || !isSignIn
}

/** Decides what follows a response with another code than the expected ones. */
const resultForUnexpectedCode = (
  verb: Verb,
  code: string,
  { otherCode, codeFallback }: ExpectedResponse<never>,
): AttemptResult<never> => {
  const carriedOut = carriedOutDespite(verb, code)
  if (otherCode === 'leaveAccount' && code !== writeFailedCode)
    return { status: 'redirected', carriedOut, code, openNext: () => leaveAccount(verb) }
  if (isRightMissing(verb, code)) {
    const openNext = async () => (await import('./refusal')).showRefusal(verb)
    return { status: 'redirected', carriedOut: 'no', code, openNext }
  }
  const defaultFallback = verb.family === 'RDcom' ? openShellOnce : undefined
  return { status: 'failed', carriedOut, reason: `code ${code}`, code, fallback: codeFallback ?? defaultFallback }
}

// ---- The whole response ----

/** Checks the content of a response. Its first two fields are the state and the code. */
const checkFields = <V extends Verb>(
  verb: V,
  fields: string[],
  rawResponse: RawResponse,
  expected: ExpectedResponse<ResponseOf<V>>,
): AttemptResult<ResponseOf<V>> => {
  const [state, code = ''] = fields
  if (fields.length < 2) return { status: 'failed', carriedOut: 'unknown', reason: 'no data' }
  if (state !== successState && !expected.anyState) {
    const carriedOut = carriedOutDespite(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', fallback: expected.stateFallback }
  }
  const response = readResponse(verb, fields, rawResponse)
  if (!isExpectedCode(verb, response, expected.codes)) return resultForUnexpectedCode(verb, response.code, expected)
  return { status: 'answered', carriedOut: outcomeOf(response) === outcomes.done ? 'yes' : 'no', response }
}

/** Checks the response to one attempt. Null means that the server has sent nothing. */
export const checkResponse = async <V extends Verb>(
  verb: V,
  rawResponse: RawResponse | null,
  expected: ExpectedResponse<ResponseOf<V>>,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const isEmpty = !rawResponse || Object.keys(rawResponse).length === 0
  if (isEmpty) return { status: 'failed', carriedOut: 'unknown', reason: 'no reply' }
  if (isServerError(verb, rawResponse)) return { status: 'failed', carriedOut: 'no', reason: errorReason(rawResponse) }

  // Before the decryption, because this also stores new tokens.
  const changedToken = checkAndStoreTokens(verb.transport, rawResponse)
  const content = await decryptResponse(passphraseOf(verb, releaseSettings), rawResponse.ajx ?? '')
  const fields = content.split('<@>')
  if (changedToken) return resultForChangedToken(changedToken, confirmsSave(verb, fields, expected))
  if (checkDecryption(content) === unreadableData) return resultForUnreadable(verb, rawResponse.CIID)
  return checkFields(verb, fields, rawResponse, expected)
}
