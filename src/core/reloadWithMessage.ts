import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/** Reloads the screen after a refused change, and then shows a message. */
export const reloadWithMessage = (delayMs?: number, message: FlashMessageKey = 'notDone'): void => {
  // Without the message, users could think that their own change was saved, for example if a colleague has already
  // deleted the item.
  persistent.flashMessage = message
  reloadScreen(delayMs)
}
