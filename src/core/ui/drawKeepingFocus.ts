// When an update removes the focused element, moves the focus to the element that has taken its place, so that keyboard and
// screen reader users needn't start at the top again. For example, the user deletes order B:
//
//   The list before   The focus moves to
//   A, B, C           C
//   A, B              A
//   B                 whatever follows the list, or else the heading
import { canTakeFocus, findHeading, moveFocusTo, updateTitleAndInitialFocus } from './focus'

/** Whether the focus can move to an element, and screen readers have something to read there. */
const isReadable = (element: Element) => {
  const hasText = element.textContent?.trim() || element.matches('button[aria-label]')
  const opensKeyboard = element.matches('textarea')
  return canTakeFocus(element) && hasText && !opensKeyboard
}

/**
 * Where an element was before an update. If the update removes the element, the focus moves to a neighbour, but the
 * browser no longer knows the neighbours of removed elements.
 */
interface FormerPlace {
  element: Element
  parent: Element
  /** The siblings before the element, beginning with the nearest. */
  previousSiblings: Element[]
}

const findPreviousSiblings = (element: Element) => {
  const siblings: Element[] = []
  // Only goes backwards, because thousands of rows can follow the element in a list.
  for (let sibling = element.previousElementSibling; sibling; sibling = sibling.previousElementSibling)
    siblings.push(sibling)
  return siblings
}

/** Returns the places of the focused element and its ancestors, beginning with the innermost. */
const placesAround = (focused: Element, page: Element) => {
  const places: FormerPlace[] = []
  let element = focused
  while (element !== page) {
    const parent = element.parentElement as Element
    places.push({ element, parent, previousSiblings: findPreviousSiblings(element) })
    element = parent
  }
  return places
}

const findNeighbour = ({ element, parent, previousSiblings }: FormerPlace) => {
  // Start after the element itself. If it was removed, start after the nearest sibling before it that is still in the
  // page, or else at the beginning of the parent.
  const remaining = [element, ...previousSiblings].find(({ parentElement }) => parentElement === parent)
  let next = remaining ? remaining.nextElementSibling : parent.firstElementChild
  while (next && !isReadable(next)) next = next.nextElementSibling
  if (next) return next
  // If the element is still there, continue the search further down the page instead of going back.
  return canTakeFocus(element) ? undefined : previousSiblings.find(isReadable)
}

/** Looks beside the removed element first, then beside the element that contained it, and so on. */
const findReplacement = (places: FormerPlace[]) => {
  for (const place of places) {
    const neighbour = findNeighbour(place)
    if (neighbour) return neighbour
  }
  return undefined
}

/** Moves the focus from a removed element to the element that has taken its place, or else to the heading. */
const replaceFocus = (page: HTMLElement, formerPlaces: FormerPlace[]) => {
  const heading = findHeading(page)
  // The title of the window hasn't been updated yet, so it is still the previous heading.
  const previousHeading = document.title
  const showsSomethingElse = heading?.textContent?.trim() !== previousHeading
  const replacement = showsSomethingElse ? undefined : findReplacement(formerPlaces)
  const target = replacement ?? heading ?? page
  // If the page's whole header got the focus, screen readers would also read its buttons.
  moveFocusTo((target.querySelector('h1') ?? target) as HTMLElement)
}

export const drawKeepingFocus = (page: HTMLElement, draw: () => void): void => {
  const focused = document.activeElement
  const placesBeforeDrawing = focused && page.contains(focused) ? placesAround(focused, page) : []
  draw()
  const isFocusLost = focused && placesBeforeDrawing.length > 0 && !canTakeFocus(focused)
  if (isFocusLost) replaceFocus(page, placesBeforeDrawing)
  updateTitleAndInitialFocus(page)
}
