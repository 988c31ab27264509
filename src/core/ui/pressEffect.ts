import { cancelPendingNavigation, pressEffectMs } from '../navigation'

export const tapHandlerWithPressEffect =
  (onTap: (event: Event) => void): ((event: Event) => void) =>
  event => {
    const control = event.currentTarget as HTMLElement
    control.classList.add('fifth_hover')
    setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
    // An earlier tap may still be waiting to open its screen, but only the last tap counts.
    cancelPendingNavigation()
    onTap(event)
  }
