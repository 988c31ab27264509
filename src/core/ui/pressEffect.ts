import { cancelPendingNavigation, pressEffectMs } from '../navigation'

/**
 * Returns a click handler that runs `onTap` at once, and makes the control look pressed for a moment. Only the last tap
 * counts, so it cancels the screen or action that an earlier tap has scheduled.
 */
export const tapHandlerWithPressEffect =
  (onTap: (event: Event) => void): ((event: Event) => void) =>
  event => {
    const control = event.currentTarget as HTMLElement
    control.classList.add('fifth_hover')
    setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
    cancelPendingNavigation()
    onTap(event)
  }
