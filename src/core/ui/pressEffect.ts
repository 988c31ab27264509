import { cancelPendingNavigation } from '../navigation'

/** How long a tapped control looks pressed. Actions that change the screen wait until then. */
export const pressEffectMs = 400

/** Returns a click handler that makes the control look pressed for a moment, while the next screen opens. */
export const showPressedThen = (onTap: (event: Event) => void) => (event: Event) => {
  const control = event.currentTarget as HTMLElement
  control.classList.add('fifth_hover')
  setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
  // Only the last tap counts: this cancels a screen change that is still waiting.
  cancelPendingNavigation()
  onTap(event)
}
