// Keeps the focus where keyboard and screen reader users expect it: a new screen begins at its heading, and when an update
// removes the focused element, the focus moves to the next one. Nothing scrolls for this, and no keyboard opens.
import { announce, markAsAnnounced, startAnnouncing } from './liveRegion'

const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

export const moveFocus = (element: HTMLElement) => {
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  markAsAnnounced(element.textContent ?? '')
}

// ---- Scrolling to the focused element ----

/** Makes the browser scroll an element to a place above the footer, which would otherwise cover it. */
export const setScrollPadding = (target: Node) => {
  const footer = document.querySelector<HTMLElement>('.foot')
  const isCoveredByFooter = footer && !footer.contains(target)
  const padding = isCoveredByFooter ? footer.offsetHeight + 12 : 0
  document.documentElement.style.scrollPaddingBottom = `${padding}px`
}

/** Keeps the focused element visible above the footer, and above the phone's keyboard when that opens. */
export const keepFocusVisible = () => {
  document.addEventListener('focusin', ({ target }) => setScrollPadding(target as Node))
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

let hasFocusedHeading = false

/** Updates the title. On a new screen, also moves the focus to the heading, unless the user has already moved it. */
const handleHeading = (page: HTMLElement) => {
  const heading = findHeading(page)
  if (!heading) return
  updateTitle(heading)
  if (hasFocusedHeading || !canTakeFocus(heading)) return
  hasFocusedHeading = true
  const isDialogOpen = window.parent.document.activeElement?.closest('dialog')
  if (document.activeElement === document.body && !isDialogOpen) moveFocus(heading)
  startAnnouncing()
}

/** Moves the focus to the heading of a screen that has just been displayed, as soon as the browser has painted it. */
export const focusHeading = (page: HTMLElement) => {
  hasFocusedHeading = false
  requestAnimationFrame(() => setTimeout(handleHeading, 0, page))
  // Screens without a heading also need announcements.
  setTimeout(startAnnouncing, 2000)
}

// ---- Updates that remove the focused element ----

/** True if screen readers have something to read there. Text areas are left out, because they would open the keyboard. */
const isReadable = (element: Element) => {
  const hasText = element.textContent?.trim() || element.matches('button[aria-label]')
  return canTakeFocus(element) && hasText && !element.matches('textarea')
}

/** One of the elements around the focus, as it was before an update. */
interface Level {
  parent: Element
  /** The element itself, and its previous siblings, the nearest first. */
  elements: Element[]
}

const previousSiblings = (element: Element) => {
  const siblings: Element[] = []
  for (let sibling = element.previousElementSibling; sibling; sibling = sibling.previousElementSibling)
    siblings.push(sibling)
  return siblings
}

/** Returns the levels from an element up to the page. */
const levelsAround = (element: Element, page: Element) => {
  const levels: Level[] = []
  for (let current = element; current !== page; current = current.parentElement as Element) {
    levels.push({ parent: current.parentElement as Element, elements: [current, ...previousSiblings(current)] })
  }
  return levels
}

/** Returns the next readable element on a level, or the previous one if the removed element was the last. */
const findSuccessor = ({ parent, elements }: Level) => {
  const nearestRemaining = elements.find(({ parentElement }) => parentElement === parent)
  let next = nearestRemaining ? nearestRemaining.nextElementSibling : parent.firstElementChild
  while (next && !isReadable(next)) next = next.nextElementSibling
  if (next) return next
  const isStillThere = canTakeFocus(elements[0] as Element)
  return isStillThere ? undefined : elements.find(isReadable)
}

/** Returns the element that is now nearest to where the focus was. */
const findReplacement = (levels: Level[]) => {
  for (const level of levels) {
    const successor = findSuccessor(level)
    if (successor) return successor
  }
  return undefined
}

/** Draws a page. If that removes the focused element, the focus moves to what has taken its place, or to the heading. */
export const drawKeepingFocus = (page: HTMLElement, draw: () => void) => {
  const focused = document.activeElement
  const levels = focused && page.contains(focused) ? levelsAround(focused, page) : []
  draw()
  if (focused && levels.length && !canTakeFocus(focused)) {
    const heading = findHeading(page)
    // Under a new heading, nothing has taken the place of the element.
    const hasSameHeading = heading?.textContent?.trim() === document.title
    const replacement = hasSameHeading ? findReplacement(levels) : undefined
    const target = replacement ?? heading ?? page
    moveFocus((target.querySelector('h1') ?? target) as HTMLElement)
  }
  handleHeading(page)
}
