// Sends requests. `attempts.ts` repeats them after a failure, `checkResponse.ts` checks the responses, and `fallbacks.ts`
// takes over if there is no usable response. What is known about a change is stored, because the user may leave the
// screen at any time:
//
//   while its values are fetched   `persistent.flashMessage` says that nothing was changed
//   when it is sent                `persistent.unconfirmedChanges` names the screen where the user can check it,
//                                  `session.unsavedInput` marks the typed text as sent, and
//                                  `userStorage.sentOrder` says which line of the cart was ordered
//   after a clear response         all of this is cleared, and so is the typed text if it was saved
//   without a clear response       all of this stays, and `flashMessages.ts` shows it on the next screen
//
// While a photo waits for the network, `userStorage.pendingPhoto` stores what the photo is for.

import { clearListCache } from '../lists/listCache'
import { waitUntilScreenCloses } from '../navigation'
import type { ValuesOf } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { sendUnlessAlreadySaved, sendWithRetries } from './attempts'
import type { GetRequestValues, PendingRequest, RequestOptions } from './requestOptions'
import type { RequestResult } from './requestResult'
import { recordUnconfirmedChange, removeUnconfirmedChange } from './unconfirmedChanges'
import { markInputAsNotSent, markInputAsSaved, markInputAsSent } from './unsavedInput'

/**
 * Sends a request for data, or a change whose result the tapped button shows, such as adding a favourite. If the result
 * of the change is 'unconfirmed', the next screen says that the change may not have been saved.
 */
const sendAndRecordIfUnclear = async <V extends Verb>(
  request: PendingRequest<V>,
): Promise<RequestResult<ResponseOf<V>>> => {
  const result = await sendUnlessAlreadySaved(request, values => sendWithRetries(request, values))
  if (result.status === 'unconfirmed') recordUnconfirmedChange()
  return result
}

/** Sends the values of a change, and stores what is known about the change in case the user leaves the screen. */
const recordAndSend = async <V extends Verb>(request: PendingRequest<V>, values: ValuesOf<V['requestFields']>) => {
  const { screenToCheck, savedFields } = request.options
  // Until there is a clear response, the next screen says that the change may not have been saved.
  const unconfirmedChange = recordUnconfirmedChange(screenToCheck)
  markInputAsSent(savedFields)
  const result = await sendWithRetries(request, values)
  // It is now clear whether the change was saved, so the next screen needn't ask the user to check it.
  if (result.carriedOut !== 'maybe') removeUnconfirmedChange(unconfirmedChange)
  return result
}

/** Sends a change, unless the servers already have its values. Then marks what the user typed as saved or not saved. */
const sendTrackedChange: typeof sendAndRecordIfUnclear = async request => {
  const { keepsCachedLists } = request.verb
  const { savedFields } = request.options
  // The change may affect the cached lists. Clear them now, because the user may leave before there is a response.
  if (!keepsCachedLists) clearListCache()
  const result = await sendUnlessAlreadySaved(request, values => recordAndSend(request, values))
  // If it's unclear whether the change was saved ('maybe'), what the user typed stays marked as sent.
  if (result.carriedOut === 'yes') markInputAsSaved(savedFields)
  if (result.carriedOut === 'no') markInputAsNotSent(savedFields)
  return result
}

/**
 * Sends a request, and returns the response. Callers needn't handle errors: without a usable response, the app opens
 * another screen or shows a message, for example, and the returned promise never resolves.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  // The user may leave the screen before there is a response. For most changes, the next screen then says that the change
  // may not have been saved.
  const needsTracking = verb.writes && !verb.hasVisibleResult
  const send = needsTracking ? sendTrackedChange : sendAndRecordIfUnclear
  const result = await send({ verb, getValues, options })
  if (result.status === 'answered') return result.response
  // Open another screen, for example, or show a message.
  await result.fallback()
  return waitUntilScreenCloses()
}
