import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/** Called after a refused change. */
export const reloadWithMessage = (delayMs?: number): void => {
  // Without this message, users could think that their own change was saved. For example, an item may be gone because a
  // colleague has deleted it.
  persistent.flashMessage = 'notDone'
  reloadScreen(delayMs)
}
