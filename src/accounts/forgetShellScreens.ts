import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/**
 * Forgets which screens were open in the account. Otherwise, the next account would open on the last one instead of its start
 * screen. Has to be the first guard: if another guard opens a different screen, the guards after it aren't called.
 */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
