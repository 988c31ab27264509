import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Makes the next account open on its start screen. Must be the first guard, because a guard that opens another screen skips the
 * guards after it.
 */
export const forgetScreensOfLastAccount: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
