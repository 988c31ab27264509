import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Called before a sign-in screen opens. Forgets which screens were open in the account, so that the next account opens on its
 * start screen. Has to be the first guard: if another guard opens a different screen, the guards after it aren't called.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
