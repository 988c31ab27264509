import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/**
 * Reloads the screen after a refused change, and then shows a message. Without the message, users could believe that
 * their change was made, because the item is often gone: a colleague was faster, for example.
 */
export const reloadWithMessage = (delayMs?: number, message: FlashMessageKey = 'notDone'): void => {
  persistent.flashMessage = message
  reloadScreen(delayMs)
}
