import { redrawScreen } from '../draw'
import { findUnconfirmedChange } from './unconfirmedChanges'

/** The notices above the screen's view, and the function that restores unsaved input from the user's last visit. */
export const restoredState: {
  unconfirmedChangeNotice?: unknown
  inputNotice?: unknown
  /** Called after each render until the form is saved or closed. Fills in one field, because it may reveal others. */
  fillNextField?: () => void
} = {}

export const stopRestoringInput = (): void => {
  restoredState.inputNotice = undefined
  restoredState.fillNextField = undefined
}

export const redrawNotices = (): void => {
  if (!findUnconfirmedChange()) restoredState.unconfirmedChangeNotice = undefined
  redrawScreen()
}
