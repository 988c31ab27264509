import { reserveScrollSpaceForFooter } from './focus'
import { blockTapsBriefly } from './misclicks'

/** Scrolls to a part of the screen that a tap has opened. */
export const scrollToExpandedElement = (element?: Element | null): void => {
  if (!element) return
  reserveScrollSpaceForFooter(element)
  element.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  // Scrolling can move a button under the user's finger, so block the buttons of this element for a moment.
  element.querySelectorAll('button').forEach(blockTapsBriefly)
}
