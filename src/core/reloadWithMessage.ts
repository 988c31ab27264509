import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/**
 * Reloads the screen after a refused change, for example because a colleague was faster. The message is needed because the
 * item is often gone, just as if the change had been made.
 */
export const reloadWithMessage = (delayMs?: number, message: FlashMessageKey = 'notDone') => {
  persistent.flashMessage = message
  reloadScreen(delayMs)
}
