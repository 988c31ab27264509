// Keeps the focus where keyboard and screen reader users expect it. On a new screen, the focus starts at the heading.
// When an update removes the focused element, the focus moves to the next one. Moving it doesn't scroll the page or
// open the phone's keyboard.
import { allowScreenReaderAnnouncements, announce, rememberTextReadAloud } from './liveRegion'

/** Whether an element is visible and can be focused. Slow, because the browser has to calculate the layout. */
const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

/** Moves the focus to an element without scrolling. Screen readers then read the element. */
export const moveFocusTo = (element: HTMLElement): void => {
  // Elements such as headings can only be focused if their `tabindex` is set.
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  rememberTextReadAloud(element.textContent ?? '')
}

// ---- Scrolling to the focused element ----

/**
 * Keeps the footer from covering an element when the browser scrolls to it, and leaves 12 pixels between them. Elements
 * in the footer itself need no space.
 */
export const reserveScrollSpaceForFooter = (element: Node): void => {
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

// ---- The heading of a screen ----

/** Returns the main heading of a page, or the first `h2` if there is none. */
export const findHeading = (page: Element): HTMLElement | null =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

/**
 * Uses the heading of a screen as the title of the window. If the heading has the focus, announces the part of it that
 * has changed.
 */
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

/** Moves the focus to the heading of a new screen, unless the user has already moved it, or a dialog is open. */
const startAtHeading = (heading: HTMLElement) => {
  // Dialogs such as advertisements open in the main window, outside the frame of the screen.
  const isDialogOpenInMainWindow = window.parent.document.activeElement?.closest('dialog')
  const hasUserMovedFocus = document.activeElement !== document.body
  if (!hasUserMovedFocus && !isDialogOpenInMainWindow) moveFocusTo(heading)
  // Announcements had to wait until now, because moving the focus would have interrupted them.
  allowScreenReaderAnnouncements()
}

/** True until a new screen has a visible heading, which then gets the focus. */
let shouldFocusHeading = true

/** Updates the title of the window, and moves the focus to the heading of a new screen. Called after each render. */
const updateTitleAndInitialFocus = (page: HTMLElement) => {
  const heading = findHeading(page)
  if (!heading) return
  updateTitle(heading)
  if (!shouldFocusHeading || !canTakeFocus(heading)) return
  shouldFocusHeading = false
  startAtHeading(heading)
}

/**
 * How long a new screen waits at most before it announces changes. Normally, announcements begin when the heading gets
 * the focus, but some screens have no heading, or show it late.
 */
const maxAnnouncementDelayMs = 2000

/** Calls a function when the browser has painted the next frame. */
const runAfterNextPaint = (callback: () => void) => requestAnimationFrame(() => setTimeout(callback))

/** Moves the focus to the heading of a screen that has just become visible, so that screen readers begin there. */
export const focusHeading = (page: HTMLElement): void => {
  // Stays true until a heading is visible. Some screens only show their heading after a later render.
  shouldFocusHeading = true
  runAfterNextPaint(() => updateTitleAndInitialFocus(page))
  // Announcements normally wait until the heading has the focus. Some screens have no heading, so allow announcements
  // after a while in any case.
  setTimeout(allowScreenReaderAnnouncements, maxAnnouncementDelayMs)
}

// ---- Updates that remove the focused element ----

/**
 * Whether the focus can move to an element, and screen readers have something to read there. False for text areas,
 * because they would open the phone's keyboard.
 */
const isReadable = (element: Element) => {
  const hasText = element.textContent?.trim() || element.matches('button[aria-label]')
  return canTakeFocus(element) && hasText && !element.matches('textarea')
}

/**
 * Where an element was in the page before an update. Stored before the update, because a removed element has no parent
 * or siblings.
 */
interface FormerPlace {
  element: Element
  parent: Element
  /** The siblings before the element, beginning with the nearest. */
  previousSiblings: Element[]
}

const findPreviousSiblings = (element: Element) => {
  const siblings: Element[] = []
  for (let sibling = element.previousElementSibling; sibling; sibling = sibling.previousElementSibling)
    siblings.push(sibling)
  return siblings
}

/**
 * Returns the places of the focused element and its ancestors, beginning with the innermost. If an update removes the
 * focused element, the focus can then move to an element nearby.
 */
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

/** Returns the first readable element that now follows this place in the page, such as the next row of a list. */
const findNextReadable = ({ element, parent, previousSiblings }: FormerPlace) => {
  // Start after the element itself. If it was removed, start after the nearest sibling before it that is still in the
  // page, or else at the beginning of the parent.
  const remaining = [element, ...previousSiblings].find(({ parentElement }) => parentElement === parent)
  let next = remaining ? remaining.nextElementSibling : parent.firstElementChild
  while (next && !isReadable(next)) next = next.nextElementSibling
  return next
}

/** If an element was removed, returns the nearest readable element before it, such as the row above a deleted row. */
const findReadableBeforeRemoved = ({ element, previousSiblings }: FormerPlace) => {
  const wasRemoved = !canTakeFocus(element)
  // If the element is still there, return undefined, so that the search continues further down the page.
  return wasRemoved ? previousSiblings.find(isReadable) : undefined
}

/**
 * Returns the readable element that now follows this place in the page. If there is none, and the element at this place
 * was removed, returns the readable element before it.
 */
const findNeighbour = (place: FormerPlace) => findNextReadable(place) ?? findReadableBeforeRemoved(place)

/**
 * Finds the element that gets the focus after the focused element was removed. Looks beside the removed element first,
 * then beside the element that contained it, and so on.
 */
const findReplacement = (places: FormerPlace[]) => {
  for (const place of places) {
    const neighbour = findNeighbour(place)
    if (neighbour) return neighbour
  }
  return undefined
}

/** Whether an update has changed the heading, which means that the page now shows something else. */
const hasNewHeading = (page: HTMLElement) => {
  // The title of the window hasn't been updated yet, so it is still the previous heading.
  const previousHeading = document.title
  return findHeading(page)?.textContent?.trim() !== previousHeading
}

/**
 * Returns the heading inside an element, or the element itself if it has none. If the page's whole header got the
 * focus, screen readers would also read its buttons.
 */
const withoutHeaderButtons = (element: Element) => element.querySelector('h1') ?? element

/** Moves the focus from a removed element to the element that has taken its place, or else to the heading. */
const replaceFocus = (page: HTMLElement, formerPlaces: FormerPlace[]) => {
  const replacement = hasNewHeading(page) ? undefined : findReplacement(formerPlaces)
  const target = replacement ?? findHeading(page) ?? page
  moveFocusTo(withoutHeaderButtons(target) as HTMLElement)
}

/**
 * Draws a page. If this removes the focused element, moves the focus to the next element, so that keyboard and screen
 * reader users needn't start at the top again.
 */
export const drawKeepingFocus = (page: HTMLElement, draw: () => void): void => {
  const focused = document.activeElement
  // Remember where the focused element is, because its place can't be found once it is removed.
  const placesBeforeDrawing = focused && page.contains(focused) ? placesAround(focused, page) : []
  draw()
  const isFocusLost = focused && placesBeforeDrawing.length > 0 && !canTakeFocus(focused)
  if (isFocusLost) replaceFocus(page, placesBeforeDrawing)
  // On a new screen, the heading gets the focus.
  updateTitleAndInitialFocus(page)
}
