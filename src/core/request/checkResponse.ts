// Decides what happens after a response: the screen gets it, the request is sent again, or a fallback runs.
//
//   The response                             status           carriedOut
//   is missing                               failed           maybe
//   reports an error instead of content      failed           no
//   shows that the app's data is outdated    needsFallback    yes if it confirms the change, otherwise maybe
//   can't be decrypted                       needsFallback    maybe
//   has content                              see `checkContent.ts`
import { releaseSettings } from '../constants'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { type ResponseOf, responsePassphrase, type Verb } from '../wire/verb'
import type { AttemptResult } from './attemptResult'
import { checkAndStoreTokens, handleTokenChange } from './changeTokens'
import { checkContent } from './checkContent'
import type { PendingRequest } from './requestOptions'
import { confirmsSave } from './saveConfirmation'
import { screenContext } from './screenContext'
import type { RawResponse } from './servers'
import { isAppUpdateRequest, resultOfUnreadableResponse } from './unreadableResponse'

const errorReason = ({ ajxER = '' }: RawResponse) => {
  if (ajxER === 'vide200') return 'no database'
  const error = decrypt(releaseSettings.passphrases.error, ajxER)
  return `error ${error.split('<@>')[1] ?? error}`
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
