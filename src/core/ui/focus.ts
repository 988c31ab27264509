// Keeps the focus where keyboard and screen reader users expect it: a new screen begins at its heading, and when an
// update removes the focused element, the focus moves to the next one. Nothing scrolls for this, and no keyboard opens.
import { allowScreenReaderAnnouncements, announce, preventRepeatedAnnouncement } from './liveRegion'

/** Whether an element is visible, and can have the focus. */
const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

/** Moves the focus to any element, without scrolling. Screen readers then read the element. */
export const moveFocus = (element: HTMLElement): void => {
  // Elements such as headings can only have the focus if their `tabindex` is set.
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  preventRepeatedAnnouncement(element.textContent ?? '')
}

// ---- Scrolling to the focused element ----

/**
 * Reserves space for the footer when the browser scrolls to this element. Otherwise, the footer would cover the
 * element.
 */
export const reserveScrollSpaceForFooter = (target: Node): void => {
  const footer = document.querySelector<HTMLElement>('.foot')
  const isCoveredByFooter = footer && !footer.contains(target)
  const padding = isCoveredByFooter ? footer.offsetHeight + 12 : 0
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

// ---- The heading of a screen ----

/** Returns the main heading, or the first `h2` on screens without one. */
export const findHeading = (page: Element) =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

/** Uses the heading as the title of the window, and of the frame around the screen. */
const updateTitle = (heading: Element) => {
  const title = heading.textContent?.trim()
  const previousTitle = document.title
  if (!title || title === previousTitle) return
  document.title = title
  window.parent.document.title = title
  window.frameElement?.setAttribute('title', title)
  // Screen readers have already read the heading. Announce what it has gained, such as the name of the displayed item.
  if (heading === document.activeElement) announce(title.replace(previousTitle, ''))
}

/** True once the current screen has a visible heading. From then on, the focus no longer moves to it by itself. */
let hasFocusedHeading = false

/**
 * Updates the title of the window after each render. On a new screen, also moves the focus to the heading as soon as it
 * is visible, unless the user has already moved the focus.
 */
const handleHeading = (page: HTMLElement) => {
  const heading = findHeading(page)
  if (!heading) return
  updateTitle(heading)
  if (hasFocusedHeading || !canTakeFocus(heading)) return
  hasFocusedHeading = true
  const isDialogOpen = window.parent.document.activeElement?.closest('dialog')
  // The body has the focus as long as the user hasn't moved it.
  const isFocusFree = document.activeElement === document.body && !isDialogOpen
  if (isFocusFree) moveFocus(heading)
  allowScreenReaderAnnouncements()
}

/**
 * Called when the page of a screen becomes visible. Moves the focus to its heading, so that screen readers begin there,
 * unless the user has already moved the focus.
 */
export const focusHeading = (page: HTMLElement): void => {
  hasFocusedHeading = false
  // The timer runs after the browser has painted the frame.
  requestAnimationFrame(() => setTimeout(handleHeading, 0, page))
  // Screens without a heading also need announcements.
  setTimeout(allowScreenReaderAnnouncements, 2000)
}

// ---- Updates that remove the focused element ----

/**
 * True if the focus can move to the element, and screen readers have something to read there. False for text areas,
 * because they would open the phone's keyboard.
 */
const isReadable = (element: Element) => {
  const hasText = element.textContent?.trim() || element.matches('button[aria-label]')
  return canTakeFocus(element) && hasText && !element.matches('textarea')
}

/** The focused element, or one of the elements around it, as the page was before an update. */
interface Level {
  parent: Element
  /** The element itself, followed by its previous siblings, the nearest first. */
  elements: Element[]
}

const previousSiblings = (element: Element) => {
  const siblings: Element[] = []
  for (let sibling = element.previousElementSibling; sibling; sibling = sibling.previousElementSibling)
    siblings.push(sibling)
  return siblings
}

/** Returns the focused element and all elements around it up to the page, each with its previous siblings. */
const levelsAround = (element: Element, page: Element) => {
  const levels: Level[] = []
  for (let current = element; current !== page; current = current.parentElement as Element) {
    levels.push({ parent: current.parentElement as Element, elements: [current, ...previousSiblings(current)] })
  }
  return levels
}

/**
 * Returns the readable element that now follows in the place of a removed one, for example the next row of a list. If
 * the removed element was the last, returns the previous one. Returns undefined if there is neither.
 */
const findSuccessor = ({ parent, elements }: Level) => {
  const nearestRemaining = elements.find(({ parentElement }) => parentElement === parent)
  let next = nearestRemaining ? nearestRemaining.nextElementSibling : parent.firstElementChild
  while (next && !isReadable(next)) next = next.nextElementSibling
  if (next) return next
  // If the element of this level is still there, only something inside it was removed. Then don't move the focus back
  // to an earlier element, because `findReplacement` also looks after the elements around this one.
  const isStillThere = canTakeFocus(elements[0] as Element)
  return isStillThere ? undefined : elements.find(isReadable)
}

/**
 * Returns the element to which the focus moves after the focused element was removed. Looks next to the removed element
 * first, and then next to the elements that contained it.
 */
const findReplacement = (levels: Level[]) => {
  for (const level of levels) {
    const successor = findSuccessor(level)
    if (successor) return successor
  }
  return undefined
}

/** Moves the focus to what has taken the place of a removed element, or else to the heading. */
const replaceFocus = (page: HTMLElement, levels: Level[]) => {
  const heading = findHeading(page)
  // A new heading means that the page shows something else, so nothing has taken the place of the element.
  const hasSameHeading = heading?.textContent?.trim() === document.title
  const replacement = hasSameHeading ? findReplacement(levels) : undefined
  const target = replacement ?? heading ?? page
  moveFocus((target.querySelector('h1') ?? target) as HTMLElement)
}

/**
 * Draws a page. If the focused element is removed, the focus moves to the next element. Otherwise, keyboard and screen
 * reader users would have to start at the top of the page again.
 */
export const drawKeepingFocus = (page: HTMLElement, draw: () => void): void => {
  const focused = document.activeElement
  // After drawing, a removed element no longer has any neighbours.
  const levels = focused && page.contains(focused) ? levelsAround(focused, page) : []
  draw()
  const isFocusLost = focused && levels.length > 0 && !canTakeFocus(focused)
  if (isFocusLost) replaceFocus(page, levels)
  handleHeading(page)
}
