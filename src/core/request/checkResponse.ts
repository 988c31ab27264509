// Checks a response, and returns the first problem, if any. `sendRequest.ts` decides what the app does next.
import { installCode, releaseSettings } from '../constants'
import { outcomes } from '../wire/codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { changedCode, notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { ResponseOf, Verb } from '../wire/verb'
import { decodeResponse, responsePassphrase } from '../wire/verbEncoding'
import { type ChangeToken, checkAndStoreTokens } from './changeTokens'
import { placements, screenContext } from './screenContext'
import type { PendingRequest } from './sendRequest'
import type { RawResponse } from './servers'

export type AttemptResult<Response> = Answer<Response> | Failure

/** The screen gets the response. It may also say that a change was refused. */
export interface Answer<Response> {
  problem?: undefined
  response: Response
}

/** There is no response, or the screen can't use it. */
export interface Failure {
  problem: Problem
  /** Whether the servers have saved the change. */
  saved: 'yes' | 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** Only set if the problem is `dataChanged`. */
  changedToken?: ChangeToken
}

export type Problem =
  /** There is no response, or only an error or a damaged response. */
  | 'noResponse'
  /** The screen doesn't accept the state, the first field of the response. */
  | 'unexpectedState'
  | 'unexpectedCode'
  /** The app can't decrypt the response, probably because it is outdated. */
  | 'unreadable'
  /** The app's data is outdated: the servers have replaced a change token. */
  | 'dataChanged'
  /** The user may not use the account any more. */
  | 'noAccess'
  /** The user's role in the account doesn't allow the request. */
  | 'missingRight'
  /** The servers refuse the change, or say that there is nothing to do, but an earlier attempt may have saved it. */
  | 'notSavedNow'

/** The first problem counts, so the order matters. */
export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb, options } = request
  const { ajx: encryptedContent = '', CIID: serversInstallCode } = rawResponse
  // The servers may have processed the request, although they sent no content.
  if (Object.keys(rawResponse).length === 0) return { problem: 'noResponse', saved: 'maybe', reason: 'no reply' }
  // With "vide", which means "empty", the servers report an error, so they haven't processed the request. If the app
  // asks for updates, this counts as an unreadable response instead, so that the app tests the connection.
  if (encryptedContent === 'vide' && !isAppUpdateRequest(verb)) {
    return { problem: 'noResponse', saved: 'no', reason: errorReason(rawResponse) }
  }

  // During an installation or a sign-in, this also stores new tokens, even if the content turns out to be unreadable.
  const changedToken = checkAndStoreTokens(verb.transport, rawResponse)
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  // The state, the code and the values, such as ["on", "1174", "5"].
  const fields = content.split('<@>')
  if (changedToken) {
    const saved = confirmsSave(request, fields) ? 'yes' : 'maybe'
    return { problem: 'dataChanged', saved, reason: changedToken.responseField, changedToken }
  }
  if (content === ERROR_DECRYPTED) {
    // During the installation, the response contains the install code of the servers' release. If the response was encrypted for
    // this release, it was only damaged.
    const isDamaged = isInstallRequest(verb) && !isAppUpdateRequest(verb) && serversInstallCode === installCode
    return { problem: isDamaged ? 'noResponse' : 'unreadable', saved: 'maybe', reason: 'unreadable' }
  }
  if (fields.length < 2) return { problem: 'noResponse', saved: 'maybe', reason: 'no data' }

  const [state, firstValue = ''] = fields
  const code = verb.hasCode ? firstValue : ''
  // Even if the servers report an error, an order may have been placed before it occurred, for example. Other changes count as
  // not saved, because the app can simply send them again.
  const saved = verb.writes === 'once' && code !== writeFailedCode ? 'maybe' : 'no'
  if (state !== successState && !options.acceptsAnyState) {
    return { problem: 'unexpectedState', saved, reason: 'unexpected state' }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (isExpectedCode(request, response)) return { response }
  const reason = `code ${code}`
  // With `writeFailedCode`, the same request may succeed a moment later, so stay in the account.
  const mustLeaveAccount = options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode
  if (mustLeaveAccount) return { problem: 'noAccess', saved, reason }
  // Without the right, the servers haven't saved anything, not even an order.
  if (isMissingRight(verb, code)) return { problem: 'missingRight', saved: 'no', reason }
  return { problem: 'unexpectedCode', saved, reason }
}

/** During an installation or update, the app may not know the servers of the user's country yet. */
export const isInstallRequest = ({ transport }: Verb): boolean => {
  // Requests for help also use the install servers, but are only sent after the installation.
  const isForHelp = transport.tokens === 'help'
  return transport.servers === 'install' && !isForHelp
}

/** The response to a request for the newest release has a passphrase of its own, so that older releases can read it. */
export const isAppUpdateRequest = ({ transport }: Verb): boolean => transport.passphrase === 'update'

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

/**
 * Whether the response to a change proves that it was saved. Only needed if the screen doesn't get the response, because
 * the app's data is outdated. In all other cases, the user has to check the change.
 */
const confirmsSave = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  [state, code = '', outcome = '']: string[],
) => {
  // The user has to check an order or a new ad, for example, even if the servers report success.
  if (state !== successState || verb.writes === 'once') return false
  const { codes = [successCode], screenToCheck } = options
  const checksWholeResponse = !Array.isArray(codes)
  if (checksWholeResponse) return confirmsSaveByOutcome(code, outcome)
  // If there is a screen where the user can check the change, they have to check it there.
  if (screenToCheck) return false
  const hasChangedNothing = outcome === outcomes.refused || outcome === outcomes.nothingToDo
  // The list of codes begins with the one for success.
  return code === codes[0] && !hasChangedNothing
}

/** For screens that check the whole response themselves, and not only its code. */
const confirmsSaveByOutcome = (code: string, outcome: string) => {
  // For a photo, for example, the outcome is "on".
  if (code === successCode) return outcome.toLowerCase() === outcomes.done
  // The outcome of a changed switch is its new state.
  return code === changedCode && /^[yn]$/i.test(outcome)
}

const isExpectedCode = <V extends Verb>({ verb, options }: PendingRequest<V>, response: ResponseOf<V>) => {
  const { codes = [successCode] } = options
  if (typeof codes === 'function') return codes(response)
  return codes === 'any' || !verb.hasCode || codes.includes(response.code)
}

const isMissingRight = ({ family, writes }: Verb, code: string) => {
  // Requests of the family `RD` contain no session. They may be sign-ins, and so may those of screens outside the shell.
  const isSignedIn = family !== 'RD' && screenContext.placement === placements.framed
  // After a sign-in, this code can also mean that the user is unknown.
  return code === notAllowedCode && (writes || isSignedIn)
}

/**
 * Returns how a change ended: one of the `outcomes`. If the verb has no field for the outcome, this is `done`, even if the code
 * says that the current PIN is wrong, for example. Only the screen knows what its codes mean.
 */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome
