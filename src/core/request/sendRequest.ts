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
import { alreadySavedResult, prepareValues, sendWithRetries } from './attempts'
import type { GetRequestValues, PendingRequest, RequestOptions } from './requestOptions'
import type { RequestResult } from './requestResult'
import { recordUnconfirmedChange, removeUnconfirmedChange } from './unconfirmedChanges'
import { markInputAsNotSent, markInputAsSaved, markInputAsSent } from './unsavedInput'

/**
 * Sends a request without storing anything about it first. Used for data, and for changes whose result the user can see
 * on the tapped button, such as the heart that adds an item to the favourites. If it remains unclear whether such a
 * change was saved, the next screen tells the user.
 */
const sendUntracked = async <V extends Verb>(request: PendingRequest<V>): Promise<RequestResult<ResponseOf<V>>> => {
  const result = await sendWithRetries(request, await prepareValues(request))
  if (result.status === 'unconfirmed') recordUnconfirmedChange()
  return result
}

/**
 * Sends the values of a change. First stores the change as unconfirmed, and the user's input as sent. If the user
 * leaves the screen before there is a clear response, the next screen then says that the change may not have been
 * saved.
 */
const sendAndTrack = async <V extends Verb>(request: PendingRequest<V>, values: ValuesOf<V['requestFields']>) => {
  const { screenToCheck, savedFields } = request.options
  const unconfirmedChange = recordUnconfirmedChange(screenToCheck)
  markInputAsSent(savedFields)
  const result = await sendWithRetries(request, values)
  if (result.carriedOut !== 'maybe') removeUnconfirmedChange(unconfirmedChange)
  return result
}

/**
 * Sends a change, unless the servers already have its values. Then marks what the user typed as saved or not saved, if
 * this is clear. Most changes can affect the cached lists. These are cleared first, because the user may leave the
 * screen before there is a response.
 */
const sendTracked: typeof sendUntracked = async request => {
  const { verb, options } = request
  if (!verb.keepsCachedLists) clearListCache()
  const values = await prepareValues(request)
  const result = values === 'alreadySaved' ? alreadySavedResult(request) : await sendAndTrack(request, values)
  if (result.carriedOut === 'yes') markInputAsSaved(options.savedFields)
  if (result.carriedOut === 'no') markInputAsNotSent(options.savedFields)
  return result
}

/**
 * Sends a request, and returns the response. If there is no usable response, opens another screen or shows a message
 * instead (`fallback`). The caller then waits until the current screen closes, so it needn't handle errors. Most
 * changes are tracked until there is a clear response, because the user may leave the screen before that.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  const needsTracking = verb.writes && !verb.hasVisibleResult
  const send = needsTracking ? sendTracked : sendUntracked
  const result = await send({ verb, getValues, options })
  if (result.status === 'answered') return result.response
  await result.fallback()
  return waitUntilScreenCloses()
}
