// Sends requests. Each attempt reads the values again, picks a random server and checks the response. After the last
// failed attempt, a fallback takes over. The state of each write is stored, because the user may leave the screen
// at any time:
//
//   while its values are fetched   `persistent.flashMessage` says that nothing was changed
//   when it is sent                `persistent.unansweredWrites` names the screen where the user can check it,
//                                  `session.unsavedInput` marks the typed text as sent, and
//                                  `userStorage.sentOrder` says which line of the cart was ordered
//   after the response             all of this is cleared, and so is the typed text if it was saved
//   without a response             all of this stays, and `flashMessages.ts` shows it on the next screen
//
// While a photo waits for the network, `userStorage.pendingPhoto` stores what the photo is for.

import { clearListCache } from '../lists/listCache'
import { waitUntilScreenCloses } from '../navigation'
import type { ResponseOf, Verb } from '../wire/verb'
import { type AttemptOptions, type GetRequestValues, sendWithRetries } from './attempts'
import type { FormControl } from './formFields'
import { recordUnconfirmedChange } from './unconfirmedChanges'
import { markInputAsNotSent, markInputAsSaved, markInputAsSent } from './unsavedInput'

export interface RequestOptions<Response = unknown> extends AttemptOptions<Response> {
  /** The fields that a write saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

/**
 * Sends a request that changes something, and keeps track of it. If the user leaves the screen before the response
 * arrives, the next screen says that the change may not have been saved.
 */
const sendAndTrack = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>>,
) => {
  const { screenToCheck, savedFields } = options
  // The change may affect lists that the app has cached, so they have to be loaded again.
  if (!verb.keepsCachedLists) clearListCache()

  // Undefined until the request is sent. It isn't sent if the servers already have its values.
  let removeNote: (() => void) | undefined
  const startTracking = () => {
    // The next screen finds this note, unless it is removed below.
    removeNote = recordUnconfirmedChange(screenToCheck)
    markInputAsSent(savedFields)
  }
  const result = await sendWithRetries(verb, getValues, options, startTracking)

  // Nobody knows whether the change was saved, so the note stays.
  if (result.carriedOut === 'unknown') return result

  // From here on, it's certain whether the change was saved.
  removeNote?.()
  if (result.carriedOut === 'yes') markInputAsSaved(savedFields)
  else markInputAsNotSent(savedFields)
  return result
}

/**
 * Sends a request, and returns the response. If the request fails, opens another screen or shows a message instead.
 * Then the promise never resolves, so that callers needn't handle errors.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  // Changes are tracked, unless the tapped control shows by itself whether they were saved. An example is the heart
  // that adds an item to the favourites.
  const isTracked = verb.writes && !verb.hasVisibleResult
  const send = isTracked ? sendAndTrack : sendWithRetries
  const result = await send(verb, getValues, options)
  if (result.status === 'answered') return result.response

  // Without a response, the heart can't show whether it was saved. So the next screen says that this is unknown.
  if (result.status === 'unanswered' && !isTracked) recordUnconfirmedChange()
  // For example, opens the screen that tests the connection.
  await result.openNext()
  return waitUntilScreenCloses()
}
