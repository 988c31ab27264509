import { takeBack } from '../navigation'

/** A tap that is seen: the control looks pressed while the next screen opens. */
export const pressed =
  (onTap: (event: Event) => void, look = 'fifth_hover') =>
  (event: Event) => {
    const control = event.currentTarget as HTMLElement
    control.classList.add(look)
    setTimeout(() => control.classList.remove(look), 400)
    takeBack()
    onTap(event)
  }
