// Sends requests. The user may leave the screen at any time, so what the next screen has to say about a change is stored:
//
//   while its values are fetched   that nothing was changed (`failureMessage.ts`)
//   when it is sent                that the user has to check it (`storedChanges.ts`), and that the typed text was sent
//   after a clear response         nothing. If the change was saved, the typed text is deleted, too
//   without a clear response       the same as when it was sent
//
// Orders and photos store more: see `userStorage.sentOrder` and `userStorage.pendingPhoto`.
import { waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import type { ResponseOf, Verb } from '../wire/verb'
import type { GetRequestValues, PendingRequest, RequestOptions } from './requestOptions'
import { sendWithRetries } from './sendWithRetries'
import { recordUnconfirmedChange, removeUnconfirmedChange, type UnconfirmedChange } from './unconfirmedChanges'
import { markInput, markInputAsSaved } from './unsavedInput'

const sendTrackedChange = async <V extends Verb>(request: PendingRequest<V>) => {
  const { screenToCheck, savedFields } = request.options
  // The change may affect these lists, even if the response never arrives.
  if (!request.verb.keepsCachedLists) clearListCache()
  let unconfirmedChange: UnconfirmedChange | undefined
  const result = await sendWithRetries(request, () => {
    unconfirmedChange = recordUnconfirmedChange(screenToCheck)
    markInput('sent', savedFields)
  })
  // If it's unclear whether the change was saved, the next screen says so, and the typed text stays marked as sent.
  if (result.carriedOut === 'maybe') return result
  if (unconfirmedChange) removeUnconfirmedChange(unconfirmedChange)
  if (result.carriedOut === 'yes') markInputAsSaved(savedFields)
  else markInput('notSaved', savedFields)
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
  const request = { verb, getValues, options }
  // If the tapped button shows whether the change was saved, `requestResult.ts` only records it if that stays unclear.
  const isTracked = verb.writes && !verb.hasVisibleResult
  const result = await (isTracked ? sendTrackedChange(request) : sendWithRetries(request))
  if (result.status === 'answered') return result.response
  const mayBeSaved = result.carriedOut === 'maybe'
  await result.fallback(mayBeSaved)
  return waitUntilScreenCloses()
}
