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
 * Sends a write, and stores a note that there is no response yet. If the user leaves the screen before the response
 * arrives, the next screen finds the note, and says that the change may not have been saved.
 */
const sendAndTrack = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>>,
) => {
  const { screenToCheck, savedFields } = options
  if (!verb.keepsCachedLists) clearListCache()

  /** Removes the note about this write. Undefined until the write is sent, which may turn out to be unnecessary. */
  let removeNote: (() => void) | undefined
  const noteBeforeSending = () => {
    removeNote = recordUnconfirmedChange(screenToCheck)
    markInputAsSent(savedFields)
  }
  const result = await sendWithRetries(verb, getValues, options, noteBeforeSending)

  // Nobody knows whether the write was carried out, so the note stays, and the next screen shows it.
  if (result.carriedOut === 'unknown') return result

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
  const { writes, hasVisibleResult } = verb
  // The heart of a favourite, for example, shows by itself whether it was saved, so needs no note while it is sent.
  const needsTracking = writes && !hasVisibleResult
  const send = needsTracking ? sendAndTrack : sendWithRetries
  const result = await send(verb, getValues, options)
  if (result.status === 'answered') return result.response

  // Without a response, the heart can't show whether it was saved, so the next screen has to tell the user.
  if (hasVisibleResult && result.status === 'unanswered') recordUnconfirmedChange()
  // For example, opens the screen that tests the connection.
  await result.openNext()
  return waitUntilScreenCloses()
}
