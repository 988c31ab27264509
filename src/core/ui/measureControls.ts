// Measures where the buttons and links on the screen are.

export interface Point {
  x: number
  y: number
}

export interface MeasuredControl {
  element: Element
  /** The text without numbers, because a sum or a count may change while the button stays the same. */
  label: string
  centre: Point
  width: number
  height: number
}

export const isInside = ({ centre, width, height }: MeasuredControl, { x, y }: Point): boolean =>
  Math.abs(centre.x - x) < width / 2 && Math.abs(centre.y - y) < height / 2

/** How many pixels a new screen still has to move sideways while it slides in. */
const currentSlideOffset = () => {
  const page = document.getElementById('AllPage')
  return page ? page.getBoundingClientRect().left - page.offsetLeft : 0
}

export const measureControl = (element: Element, slideOffset = 0): MeasuredControl => {
  const { left, top, width, height } = element.getBoundingClientRect()
  const label = `${element.getAttribute('aria-label') ?? ''}${element.textContent}`.replace(/[\d\s.,]+/g, '')
  return { element, label, centre: { x: left + width / 2 - slideOffset, y: top + height / 2 }, width, height }
}

const isOnScreen = ({ centre, height }: MeasuredControl) =>
  centre.y + height / 2 > 0 && centre.y - height / 2 < window.innerHeight

/** Browsers skip the parts of long lists that are out of view, and measuring these would force them to be rendered. */
const isRendered = (element: Element) => element.checkVisibility?.({ contentVisibilityAuto: true }) ?? true

export const measureControlsOnScreen = (): MeasuredControl[] => {
  const slideOffset = currentSlideOffset()
  return [...document.querySelectorAll('button:enabled, a')]
    .filter(isRendered)
    .map(element => measureControl(element, slideOffset))
    .filter(isOnScreen)
}
