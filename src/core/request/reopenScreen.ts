// Opens the current screen again, or another one that shows the user what the servers have stored.
import { openShell } from '../back'
import { openScreen, reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import { isOutsideShell, placements, screenContext } from './screenContext'

/** Opens the shell, which reopens the current screen. */
export const reopenScreenWithShell = (): void => {
  // If the screen was already reopened, its request may fail every time. Let the shell open its start screen instead.
  if (screenContext.isReopened) session.contentScreen = ''
  openShell()
}

/** Reloads the current screen, or opens the shell if this screen has replaced it, as the camera does. */
export const reloadScreenOrReturnToShell = (): void => {
  // The name of the screen that the shell last displayed is still stored.
  const hasReplacedShell = isOutsideShell(screenContext.placement) && session.contentScreen !== ''
  // Reloading the camera, for example, would take another photo.
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/** Opens the screen where the user can check whether a change was saved. By default, this is the current screen. */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  const isInContentFrame = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInContentFrame ? 'content' : 'here' })
  else reloadScreenOrReturnToShell()
}
