import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Forgets which screens were open in the account, so that the next account opens on its start screen, even if it is the same
 * account again. Has to be the first guard: if another guard opens a different screen, the guards after it aren't called.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
