import type { Guard } from '../core/screen'
import { session } from '../core/storage/stores'

/** Makes the next account open on its start screen. A guard, so that it runs even if a later one opens another screen. */
export const forgetShellScreens: Guard = () => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
  return true
}
