import { cancelNavigation } from '../navigation'

/** A tap that is seen: the control looks pressed while the next screen opens. */
export const showPressedThen = (onTap: (event: Event) => void) => (event: Event) => {
  const control = event.currentTarget as HTMLElement
  control.classList.add('fifth_hover')
  setTimeout(() => control.classList.remove('fifth_hover'), 400)
  cancelNavigation()
  onTap(event)
}
