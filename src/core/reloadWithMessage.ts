import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/** Reloads the screen after a refused change, and then shows a message. */
export const reloadWithMessage = (delayMs?: number, message: FlashMessageKey = 'notDone'): void => {
  // If a colleague has already deleted the item, for example, the user would otherwise think that their own change was
  // saved.
  persistent.flashMessage = message
  reloadScreen(delayMs)
}
