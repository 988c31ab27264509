import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Makes the next account open on its start screen, even if it is the same account again. Has to be the first guard of a screen,
 * because a later guard may open another screen.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
