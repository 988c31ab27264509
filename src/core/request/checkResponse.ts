// Checks a response in this order:
//
//   1. Does it contain anything?
//   2. Does it report an error instead of content?
//   3. Has the app's data changed on the servers? (`checkTokens.ts`)
//   4. Can the app decrypt the content? (`unreadableResponse.ts`)
//   5. Does the state say that the servers have accepted the request?
//   6. Does the screen accept the code? (`unexpectedCode.ts`)
import { releaseSettings } from '../constants'
import { outcomes } from '../wire/codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { successCode, successState } from '../wire/responseCodes'
import type { ResponseOf, Verb } from '../wire/verb'
import { decodeResponse, responsePassphrase } from '../wire/verbEncoding'
import type { AttemptResult } from './attemptResult'
import { handleTokenChange } from './changeTokens'
import { checkAndStoreTokens } from './checkTokens'
import type { PendingRequest } from './requestOptions'
import { carriedOutDespiteError, changeOutcome, confirmsSave } from './saveConfirmation'
import { screenContext } from './screenContext'
import type { RawResponse } from './servers'
import { resultOfUnexpectedCode } from './unexpectedCode'
import { isAppUpdateRequest, resultOfUnreadableResponse } from './unreadableResponse'

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
}

const isExpectedCode = <V extends Verb>({ verb, options }: PendingRequest<V>, response: ResponseOf<V>) => {
  const { codes = [successCode] } = options
  if (typeof codes === 'function') return codes(response)
  return codes === 'any' || !verb.hasCode || codes.includes(response.code)
}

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
