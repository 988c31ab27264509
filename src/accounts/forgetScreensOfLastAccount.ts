import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Forgets the screens that were open in the last account, so that the next account opens on its start screen. Must be the first
 * guard, because a guard that opens another screen skips the guards after it.
 */
export const forgetScreensOfLastAccount: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  // Always let the screen open. This function is only in the list of guards so that it runs before the others.
  return true
}
