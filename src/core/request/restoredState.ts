import { redrawScreen } from '../draw'
import { findUnconfirmedChange } from './unconfirmedChanges'

/** What the screen shows again from the user's last visit. */
export const restoredState: {
  unconfirmedChangeNotice?: unknown
  inputNotice?: unknown
  /** Called after each render until all input is restored. Fills in one field, because it may reveal others. */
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
