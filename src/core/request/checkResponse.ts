// Checks the response to a request: the screen gets it, or the request failed and may be repeated, or another screen
// takes over.
import { releaseSettings } from '../constants'
import { persistent } from '../storage/stores'
import type { Fields } from '../wire/codec'
import { b64_replace_decrypted, decipherReply, Function_checkDataReturn } from '../wire/envelope'
import type { ScreenName } from '../wire/screenNames'
import { passphraseOf, type Reply, readReply, successCode, type Verb } from '../wire/verb'
import { checkAndStoreTokens, importLogouts } from './changeTokens'
import { type Fallback, fallbackForUnreadable, openShellOnce } from './fallbacks'
import { screenContext } from './screenContext'
import type { RawResponse } from './servers'

/** The result of sending a request once. */
export type AttemptResult<Response> =
  | { status: 'answered'; response: Response }
  /** The attempt failed. Was the request carried out? With `notDone` certainly not, with `maybeDone` nobody knows. */
  | { status: 'notDone' | 'maybeDone'; reason: string; fallback?: Fallback; code?: string }
  /** Another screen or a message takes over. `outcome` says whether a write was saved, if that is known. */
  | { status: 'redirected'; openNext: () => unknown; outcome?: 'on' | 'off'; code?: string }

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

/** The user lacks a right. */
const notAllowedCode = '1002'
/** The database refused a change. It may accept the same change a moment later, so the request is always repeated. */
export const writeFailedCode = '1132'

/** Whether a request, such as an order, must not be repeated if it may have been carried out. */
export const isSentOnce = ({ again }: Pick<Verb, 'again'>) => again === 'never'

/**
 * Whether a write was certainly saved although a token has changed. Some servers change the tokens with every save, so
 * the rest of the response may still confirm it.
 */
const confirmsSave = <Response>(
  verb: Pick<Verb, 'again'>,
  [state, code = '', outcome = '']: string[],
  { codes = [successCode], screenToCheck }: ExpectedResponse<Response>,
) => {
  // An order, for example, stays in the cart until the list of orders shows it.
  if (state !== 'on' || isSentOnce(verb)) return false
  if (Array.isArray(codes)) {
    // If there is a screen to check, the user should do so, for example after publishing an ad.
    return code === codes[0] && outcome !== 'off' && outcome !== 'vide' && !screenToCheck
  }
  // If more than the code counts, as for photos, only "on" or the new state of a switch confirms the save.
  return /^(1174on|1175[yn])$/i.test(code + outcome)
}

// ---- Checking a response ----

/** Describes an error that the server reports instead of content. */
const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = b64_replace_decrypted(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

const isRightMissing = ({ family, writes }: Verb, code: string) => {
  if (code !== notAllowedCode) return false
  // In the response to a sign-in, the same code may mean that the user is unknown.
  const isSignIn = screenContext.mode !== 'y' || family === 'RD'
  return writes || !isSignIn
}

/** Logs out of the account, and tells the user if a write has failed. */
const leaveAccount = async ({ writes }: Verb) => {
  await importLogouts(({ Logout_compte }) => Logout_compte(screenContext.mode))
  // Set last, because logging out clears the message.
  if (writes) persistent.flashMessage = 'failed'
}

const isExpectedCode = <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  response: Reply<R, P>,
  codes: ExpectedResponse<Reply<R, P>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  return !verb.coded || codes === 'any' || codes.includes(response.code)
}

/** Checks the state and the code, which are the first two fields of a response. */
const checkStateAndCode = <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  fields: string[],
  rawResponse: RawResponse,
  expected: ExpectedResponse<Reply<R, P>>,
): AttemptResult<Reply<R, P>> => {
  const { anyState, otherCode, codeFallback, stateFallback } = expected
  // After an unexpected response, an order may have been placed. Repeating other requests does no harm.
  const statusIfFailed = isSentOnce(verb) && fields[1] !== writeFailedCode ? 'maybeDone' : 'notDone'
  const isExpectedState = fields[0] === 'on' || anyState
  if (!isExpectedState) return { status: statusIfFailed, reason: 'refused', fallback: stateFallback }

  const response = readReply(verb, fields, rawResponse)
  const { code } = response
  if (isExpectedCode(verb, response, expected.codes)) return { status: 'answered', response }

  if (otherCode === 'leaveAccount' && code !== writeFailedCode) {
    const outcome = isSentOnce(verb) ? undefined : 'off'
    return { status: 'redirected', openNext: () => leaveAccount(verb), outcome, code }
  }
  if (isRightMissing(verb, code)) {
    const showRefusal = async () => (await import('./refusal')).tellRefused(verb)
    return { status: 'redirected', openNext: showRefusal, outcome: 'off', code }
  }
  const defaultFallback = verb.family === 'RDcom' ? openShellOnce : undefined
  return { status: statusIfFailed, reason: `code ${code}`, code, fallback: codeFallback ?? defaultFallback }
}

/** Checks the response to one attempt. Null means that the server has sent nothing. */
export const checkResponse = async <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  rawResponse: RawResponse | null,
  expected: ExpectedResponse<Reply<R, P>>,
): Promise<AttemptResult<Reply<R, P>>> => {
  const { transport } = verb
  if (!rawResponse || Object.keys(rawResponse).length === 0) return { status: 'maybeDone', reason: 'no reply' }
  // The request for updates treats an error like an unreadable response.
  const isError = rawResponse.ajx === 'vide' && transport.passphrase !== 'update'
  if (isError) return { status: 'notDone', reason: errorReason(rawResponse) }

  const changedToken = checkAndStoreTokens[transport.tokens](rawResponse)
  const content = await decipherReply(passphraseOf(verb, releaseSettings), rawResponse.ajx ?? '')
  const fields = content.split('<@>')
  if (changedToken) {
    // The app's data is outdated, so the app loads it again. The server may have carried out the request all the same.
    const openNext = () => changedToken.changed(screenContext.mode)
    const outcome = confirmsSave(verb, fields, expected) ? 'on' : undefined
    return { status: 'redirected', openNext, outcome, code: changedToken.member }
  }

  const isUnreadable = Function_checkDataReturn(content) === 'off'
  if (isUnreadable) {
    const openNext = isSentOnce(verb) ? undefined : fallbackForUnreadable(verb, rawResponse.CIID)
    if (openNext) return { status: 'redirected', openNext, code: 'unreadable' }
    return { status: 'maybeDone', reason: 'unreadable' }
  }
  if (fields.length < 2) return { status: 'maybeDone', reason: 'no data' }
  return checkStateAndCode(verb, fields, rawResponse, expected)
}
