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
import { waitForNextScreen } from '../navigation'
import type { ResponseOf, Verb } from '../wire/verb'
import { type AttemptOptions, type GetRequestValues, sendWithRetries } from './attempts'
import type { FormControl } from './formFields'
import { noteUnanswered } from './unanswered'
import { markAsNotSent, markAsSaved, markAsSent } from './unsavedInput'

export interface AskOptions<Response = unknown> extends AttemptOptions<Response> {
  /** The fields that a write saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

/**
 * Sends a write and stores its state, because the user may leave the screen at any time. As long as there is no
 * response, a note says so, and the typed text is marked as sent.
 */
const sendAndTrack = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AskOptions<ResponseOf<V>>,
) => {
  const { screenToCheck, savedFields } = options
  let removeNote = () => {}
  if (!verb.keepsCachedLists) clearListCache()
  const result = await sendWithRetries(verb, getValues, options, () => {
    removeNote = noteUnanswered(screenToCheck)
    markAsSent(savedFields)
  })
  // If nobody knows whether the write was carried out, the next screen shows the note.
  if (result.carriedOut !== 'unknown') removeNote()
  if (result.carriedOut === 'yes') markAsSaved(savedFields)
  if (result.carriedOut === 'no') markAsNotSent(savedFields)
  return result
}

/**
 * Sends a request and returns the response. Never resolves if something else takes over: the next screen, a fallback,
 * or the handling of a changed token.
 */
export const ask = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AskOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  const { writes, hasVisibleResult } = verb
  const sendRequest = writes && !hasVisibleResult ? sendAndTrack : sendWithRetries
  const result = await sendRequest(verb, getValues, options)
  // The tapped control shows the result of such a write, so the user only needs to know if there was no response.
  if (hasVisibleResult && result.status === 'unanswered') noteUnanswered()
  if (result.status === 'answered') return result.response
  await result.openNext()
  return waitForNextScreen()
}
