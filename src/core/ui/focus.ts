// Moves the focus to the heading of a new screen, where screen reader users expect it. If an update then removes the focused
// element, moves the focus on. Also scrolls to what has the focus.
import { waitForNextPaint } from '../draw'
import { allowAnnouncements, announce, rememberTextReadAloud } from './screenReaders'

/** Slow, because the browser has to calculate the layout. */
const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

/** Neither scrolls the page nor opens the phone's keyboard, unless the element is a text field. */
export const moveFocusTo = (element: HTMLElement): void => {
  // Elements such as headings can only be focused if their `tabindex` is set.
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  rememberTextReadAloud(element.textContent ?? '')
}

export const findHeading = (page: Element): HTMLElement | null =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

// ---- When a screen opens ----

/** Uses the heading of a screen as the title of the window. */
const updateTitle = (heading: Element) => {
  const title = heading.textContent?.trim()
  const previousTitle = document.title
  if (!title || title === previousTitle) return
  document.title = title
  // If the screen is in a frame, also update the main window and the title of the frame.
  window.parent.document.title = title
  window.frameElement?.setAttribute('title', title)
  // When "Orders" becomes "Orders of May", only announce "of May", because screen readers have already read the rest.
  const unreadText = title.replace(previousTitle, '')
  if (heading === document.activeElement) announce(unreadText)
}

const startAtHeading = (heading: HTMLElement) => {
  // Dialogs such as advertisements open in the main window, outside the frame of the screen.
  const isDialogOpenInMainWindow = window.parent.document.activeElement?.closest('dialog')
  const hasUserMovedFocus = document.activeElement !== document.body
  if (!hasUserMovedFocus && !isDialogOpenInMainWindow) moveFocusTo(heading)
  allowAnnouncements()
}

/** True until a new screen has a visible heading. Some screens only show their heading after a later render. */
let shouldFocusHeading = true

const updateTitleAndInitialFocus = (page: HTMLElement) => {
  const heading = findHeading(page)
  if (!heading) return
  updateTitle(heading)
  if (!shouldFocusHeading || !canTakeFocus(heading)) return
  shouldFocusHeading = false
  startAtHeading(heading)
}

/** Called when a screen has just become visible, so that screen readers begin at its heading. */
export const focusHeading = (page: HTMLElement): void => {
  shouldFocusHeading = true
  void waitForNextPaint().then(() => updateTitleAndInitialFocus(page))
  // Announcements wait until the heading has the focus, but at most two seconds, because some screens have no heading.
  setTimeout(allowAnnouncements, 2000)
}

// ---- When the screen is updated ----

// When an update removes the focused element, moves the focus to the element that has taken its place, so that keyboard and
// screen reader users needn't start at the top again. For example, the user deletes order B:
//
//   The list before   The focus moves to
//   A, B, C           C
//   A, B              A
//   B                 whatever follows the list, or else the heading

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

// ---- Scrolling ----

/** Keeps the footer from covering an element when the browser scrolls to it, and leaves 12 pixels between them. */
const reserveScrollSpaceForFooter = (element: Node) => {
  const footer = document.querySelector<HTMLElement>('.foot')
  const needsSpaceForFooter = footer && !footer.contains(element)
  const padding = needsSpaceForFooter ? footer.offsetHeight + 12 : 0
  document.documentElement.style.scrollPaddingBottom = `${padding}px`
}

/** Keeps the focused element visible above the footer, and above the phone's keyboard when that opens. */
export const keepFocusedElementInView = (): void => {
  document.addEventListener('focusin', ({ target }) => reserveScrollSpaceForFooter(target as Node))
  window.addEventListener('resize', () => {
    const focused = document.activeElement
    if (focused?.matches('input, textarea')) focused.scrollIntoView({ block: 'nearest' })
  })
}
