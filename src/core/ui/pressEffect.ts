import { cancelPendingNavigation, pressEffectMs } from '../navigation'

/**
 * Returns a click handler that calls `onTap`, and makes the control look pressed for a moment, with the class
 * `fifth_hover`. Cancels an earlier tap that is still waiting to open its screen, because only the last tap counts.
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
