// Checks a response in this order:
//
//   1. Does it contain anything?
//   2. Does it report an error instead of content?
//   3. Has the app's data changed on the servers? (`changeTokens.ts`)
//   4. Can the app decrypt the content?
//   5. Does the state say that the servers have accepted the request?
//   6. Does the screen accept the code?
//
// `unusableResponse.ts` decides what the app does if the screen can't use the response.
import { releaseSettings } from '../constants'
import { outcomes } from '../wire/codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { changedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { ResponseOf, Verb } from '../wire/verb'
import { decodeResponse, responsePassphrase } from '../wire/verbEncoding'
import { checkAndStoreTokens, handleTokenChange } from './changeTokens'
import type { PendingRequest } from './requestOptions'
import { screenContext } from './screenContext'
import type { RawResponse } from './servers'
import {
  carriedOutDespiteError,
  type Failure,
  isAppUpdateRequest,
  mustUserCheck,
  type NeedsFallback,
  resultOfUnexpectedCode,
  resultOfUnreadableResponse,
} from './unusableResponse'

/** The screen gets the response, for example that a change was saved, or refused. */
export interface Answer<Response> {
  status: 'answered'
  carriedOut: 'yes' | 'no'
  response: Response
}

/**
 * The result of one attempt to send a request. `carriedOut` says whether the servers have saved a change. It is 'maybe' if
 * there was no clear response.
 */
export type AttemptResult<Response> = Answer<Response> | Failure | NeedsFallback

export const checkResponse = async <V extends Verb>(
  request: PendingRequest<V>,
  rawResponse: RawResponse,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const { verb } = request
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
  if (content === ERROR_DECRYPTED) return resultOfUnreadableResponse(verb, serversInstallCode)
  if (fields.length < 2) return { status: 'failed', carriedOut: 'maybe', reason: 'no data' }
  return checkContent(request, fields, rawResponse)
}

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

// ---- If the app's data has changed ----

/**
 * Whether the response to a change proves that it was saved. Only needed if the screen doesn't get the response, because
 * the app's data is outdated. In all unclear cases, the user has to check the change.
 */
const confirmsSave = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  [state, code = '', outcome = '']: string[],
) => {
  // The user has to check an order or a new ad, for example, even if the servers report success.
  if (state !== successState || mustUserCheck(verb)) return false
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

// ---- The decrypted content ----

/** `fields` are the state, the code and the values, such as ["on", "1174", "5"]. */
const checkContent = <V extends Verb>(
  request: PendingRequest<V>,
  fields: string[],
  rawResponse: RawResponse,
): AttemptResult<ResponseOf<V>> => {
  const { verb, options } = request
  const [state, code = ''] = fields
  // With any other state, the servers report a refusal or an error.
  if (state !== successState && !options.acceptsAnyState) {
    const carriedOut = carriedOutDespiteError(verb, code)
    return { status: 'failed', carriedOut, reason: 'refused', fallbackAfterRetries: options.unexpectedStateFallback }
  }
  const response = decodeResponse(verb, fields, rawResponse)
  if (!isExpectedCode(request, response)) return resultOfUnexpectedCode(request, response.code)
  const isDone = changeOutcome(response) === outcomes.done
  return { status: 'answered', carriedOut: isDone ? 'yes' : 'no', response }
}

const isExpectedCode = <V extends Verb>({ verb, options }: PendingRequest<V>, response: ResponseOf<V>) => {
  const { codes = [successCode] } = options
  if (typeof codes === 'function') return codes(response)
  return codes === 'any' || !verb.hasCode || codes.includes(response.code)
}

/** Returns how a change ended: one of the `outcomes`. A response without an outcome means that the change is done. */
export const changeOutcome = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }): unknown =>
  code === writeFailedCode ? outcomes.refused : outcome
