import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/**
 * Reloads the screen after a refused change, and then shows a message. Otherwise, users could believe that their change
 * was saved, because the item is often gone, for example if a colleague was faster.
 */
export const reloadWithMessage = (delayMs?: number, message: FlashMessageKey = 'notDone'): void => {
  persistent.flashMessage = message
  reloadScreen(delayMs)
}
