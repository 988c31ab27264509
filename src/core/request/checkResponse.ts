// Checks the response to a request: the screen gets it, or the request failed and may be repeated, or another screen
// takes over.
import { releaseSettings } from '../constants'
import { outdatedToken } from '../storage/keys'
import { persistent } from '../storage/stores'
import { type Fields, outcomes, type WriteOutcome } from '../wire/codec'
import { b64_replace_decrypted, decryptResponse, Function_checkDataReturn, unreadableData } from '../wire/envelope'
import { changedCode, notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import { passphraseOf, readResponse, type Transport, type Verb, type VerbResponse } from '../wire/verb'
import { changeTokenKinds, importLogouts } from './changeTokens'
import { type Fallback, fallbackForUnreadable, openShellOnce } from './fallbacks'
import { screenContext } from './screenContext'

/** A response as the server sends it: `ajx` is the encrypted content, and `TVG` is one of the change tokens. */
type RawResponse = Record<string, string>

/** The result of sending a request once. */
export type AttemptResult<Response> =
  | { status: 'answered'; response: Response }
  /** The attempt failed. Was the request carried out? With `notDone` certainly not, with `maybeDone` nobody knows. */
  | { status: 'notDone' | 'maybeDone'; reason: string; fallback?: Fallback; code?: string }
  /** Another screen or a message takes over. `outcome` says whether a write was saved, if that is known. */
  | { status: 'redirected'; openNext: () => unknown; outcome?: WriteOutcome; code?: string }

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

/** Whether a request, such as an order, must not be repeated if it may have been carried out. */
export const isSentOnce = ({ again }: Pick<Verb, 'again'>) => again === 'never'

// ---- Change tokens: the servers change them to report that the app's data is outdated ----

const { appWide, user, account, link } = changeTokenKinds
type TokenKind = (typeof changeTokenKinds)[keyof typeof changeTokenKinds]

const hasChanged = ({ key, member }: TokenKind, response: RawResponse) =>
  persistent[key] === '' || persistent[key] !== response[member]

/** Returns the first of these tokens that has changed, if any. */
const findChanged = (response: RawResponse, ...kinds: TokenKind[]) => kinds.find(kind => hasChanged(kind, response))

/** During an installation, the app-wide token is still pending. */
const findChangedWhileInstalling = (response: RawResponse) => {
  const isPending = persistent.appChangeToken === '' || persistent.appChangeToken === outdatedToken
  const expected = isPending ? persistent.appChangeTokenPending : persistent.appChangeToken
  return expected === response.TVG ? undefined : appWide
}

/** How each kind of request checks its tokens: returns the changed one, if any. Some also store new tokens. */
const tokenChecks: Record<Transport['tokens'], (response: RawResponse) => TokenKind | undefined> = {
  none: () => undefined,
  session: response => findChanged(response, appWide, user, account, link),
  appWide: response => findChanged(response, appWide),
  signIn: response => findChanged(response, appWide, user),
  /** The first sign-in on a phone stores the user's token. */
  firstSignIn: response => {
    if (hasChanged(appWide, response)) return appWide
    if (persistent.userChangeToken) return findChanged(response, user)
    persistent.userChangeToken = response.TVU ?? ''
    return undefined
  },
  installed: findChangedWhileInstalling,
  /** The installation data brings the pending token. */
  announcing: response => {
    const { appChangeToken, appChangeTokenPending } = persistent
    const hasNoToken = appChangeToken === '' && appChangeTokenPending === ''
    if (hasNoToken || appChangeToken === outdatedToken) persistent.appChangeTokenPending = response.TVG ?? ''
    return findChangedWhileInstalling(response)
  },
  /** The list of users makes the pending token permanent. */
  adopting: response => {
    const changed = findChangedWhileInstalling(response)
    if (!changed) persistent.appChangeToken = response.TVG ?? ''
    return changed
  },
  /** After the list of users, a missing token counts as changed. */
  adopted: response => (persistent.appChangeToken === '' ? appWide : findChangedWhileInstalling(response)),
}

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
  if (state !== successState || isSentOnce(verb)) return false
  if (Array.isArray(codes)) {
    // If there is a screen to check, the user should do so, for example after publishing an ad.
    return code === codes[0] && outcome !== outcomes.refused && outcome !== outcomes.nothingToDo && !screenToCheck
  }
  // If more than the code counts, as for photos, only "on" or the new state of a switch confirms the save.
  return new RegExp(`^(${successCode}${outcomes.done}|${changedCode}[yn])$`, 'i').test(code + outcome)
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
  response: VerbResponse<R, P>,
  codes: ExpectedResponse<VerbResponse<R, P>>['codes'] = [successCode],
) => {
  if (typeof codes === 'function') return codes(response)
  return !verb.coded || codes === 'any' || codes.includes(response.code)
}

/** Checks the state and the code, which are the first two fields of a response. */
const checkStateAndCode = <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  fields: string[],
  rawResponse: RawResponse,
  expected: ExpectedResponse<VerbResponse<R, P>>,
): AttemptResult<VerbResponse<R, P>> => {
  const { anyState, otherCode, codeFallback, stateFallback } = expected
  // After an unexpected response, an order may have been placed. Repeating other requests does no harm.
  const statusIfFailed = isSentOnce(verb) && fields[1] !== writeFailedCode ? 'maybeDone' : 'notDone'
  const isExpectedState = fields[0] === successState || anyState
  if (!isExpectedState) return { status: statusIfFailed, reason: 'refused', fallback: stateFallback }

  const response = readResponse(verb, fields, rawResponse)
  const { code } = response
  if (isExpectedCode(verb, response, expected.codes)) return { status: 'answered', response }

  if (otherCode === 'leaveAccount' && code !== writeFailedCode) {
    const outcome = isSentOnce(verb) ? undefined : outcomes.refused
    return { status: 'redirected', openNext: () => leaveAccount(verb), outcome, code }
  }
  if (isRightMissing(verb, code)) {
    const showRefusal = async () => (await import('./refusal')).tellRefused(verb)
    return { status: 'redirected', openNext: showRefusal, outcome: outcomes.refused, code }
  }
  const defaultFallback = verb.family === 'RDcom' ? openShellOnce : undefined
  return { status: statusIfFailed, reason: `code ${code}`, code, fallback: codeFallback ?? defaultFallback }
}

/** Checks the response to one attempt. Null means that the server has sent nothing. */
export const checkResponse = async <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  rawResponse: RawResponse | null,
  expected: ExpectedResponse<VerbResponse<R, P>>,
): Promise<AttemptResult<VerbResponse<R, P>>> => {
  const { transport } = verb
  if (!rawResponse || Object.keys(rawResponse).length === 0) return { status: 'maybeDone', reason: 'no reply' }
  // The request for updates treats an error like an unreadable response.
  const isError = rawResponse.ajx === 'vide' && transport.passphrase !== 'update'
  if (isError) return { status: 'notDone', reason: errorReason(rawResponse) }

  const changedToken = tokenChecks[transport.tokens](rawResponse)
  const content = await decryptResponse(passphraseOf(verb, releaseSettings), rawResponse.ajx ?? '')
  const fields = content.split('<@>')
  if (changedToken) {
    // The app's data is outdated, so the app loads it again. The server may have carried out the request all the same.
    const openNext = () => changedToken.changed(screenContext.mode)
    const outcome = confirmsSave(verb, fields, expected) ? outcomes.done : undefined
    return { status: 'redirected', openNext, outcome, code: changedToken.member }
  }

  const isUnreadable = Function_checkDataReturn(content) === unreadableData
  if (isUnreadable) {
    const openNext = isSentOnce(verb) ? undefined : fallbackForUnreadable(verb, rawResponse.CIID)
    if (openNext) return { status: 'redirected', openNext, code: 'unreadable' }
    return { status: 'maybeDone', reason: 'unreadable' }
  }
  if (fields.length < 2) return { status: 'maybeDone', reason: 'no data' }
  return checkStateAndCode(verb, fields, rawResponse, expected)
}
