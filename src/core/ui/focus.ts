// Moves the focus to the heading of a new screen, where screen reader users expect it. Only then may other texts be
// announced. Also keeps the focused element visible while the user types.
import { allowAnnouncements, announce, rememberTextReadAloud } from './screenReaders'
import { waitForNextPaint } from './waitForNextPaint'

/** Slow, because the browser has to calculate the layout. */
export const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

/** Neither scrolls the page nor opens the phone's keyboard, unless the element is a text field. */
export const moveFocusTo = (element: HTMLElement): void => {
  // Elements such as headings can only be focused if their `tabindex` is set.
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  rememberTextReadAloud(element.textContent ?? '')
}

// ---- Scrolling to the focused element ----

/** Keeps the footer from covering an element when the browser scrolls to it, and leaves 12 pixels between them. */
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

export const findHeading = (page: Element): HTMLElement | null =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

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

export const updateTitleAndInitialFocus = (page: HTMLElement) => {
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
