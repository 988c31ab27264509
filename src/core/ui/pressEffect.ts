import { cancelNavigation } from '../navigation'

/** A tap that is seen: the control looks pressed while the next screen opens. */
export const withPressEffect =
  (onTap: (event: Event) => void, pressedClass = 'fifth_hover') =>
  (event: Event) => {
    const control = event.currentTarget as HTMLElement
    control.classList.add(pressedClass)
    setTimeout(() => control.classList.remove(pressedClass), 400)
    cancelNavigation()
    onTap(event)
  }
