import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Forgets which screen was open in the shell, so that the next account begins with its start screen, even if it is the same
 * account again. Has to be the first guard of a screen, because the next guards may open another screen.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  // This guard always lets the screen open.
  return true
}
