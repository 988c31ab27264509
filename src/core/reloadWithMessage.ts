import type { FlashMessageKey } from './flashMessages'
import { reloadScreen } from './navigation'
import { persistent } from './storage/stores'

/**
 * Somebody else was quicker, or the change was refused. The screen shows how things stand now, and says so: what the
 * person tapped is often gone, just as if it had been done.
 */
export const reloadWithMessage = (after?: number, why: FlashMessageKey = 'notDone') => {
  persistent.flashMessage = why
  reloadScreen(after)
}
