import { cancelPendingNavigation, pressEffectMs } from '../navigation'

/**
 * Returns a click handler that runs `onTap` at once, and makes the control look pressed for a moment, with the class
 * `fifth_hover`. If an earlier tap is still waiting to open its screen, cancels that, because only the last tap counts.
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
