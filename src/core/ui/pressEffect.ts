import { cancelPendingNavigation, pressEffectMs } from '../navigation'

/** Returns a click handler that makes the control look pressed for a moment, while the next screen opens. */
export const runAfterPressEffect =
  (onTap: (event: Event) => void): ((event: Event) => void) =>
  event => {
    const control = event.currentTarget as HTMLElement
    control.classList.add('fifth_hover')
    setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
    // Only the last tap counts, so cancel the action of the previous one if it is still waiting.
    cancelPendingNavigation()
    onTap(event)
  }
