import { cancelPendingNavigation, pressEffectMs } from '../navigation'

/** Returns a click handler that runs `onTap` at once, and makes the control look pressed for a moment. */
export const tapHandlerWithPressEffect =
  (onTap: (event: Event) => void): ((event: Event) => void) =>
  event => {
    const control = event.currentTarget as HTMLElement
    control.classList.add('fifth_hover')
    setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
    // Only the last tap counts, so cancel the screen or action that an earlier tap has scheduled.
    cancelPendingNavigation()
    onTap(event)
  }
