import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Forgets which screen was open in the shell, so that the next account begins with its start screen, even if it is the same
 * account again. Always lets the screen open. It is a guard so that it also runs if a later guard opens another screen.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
