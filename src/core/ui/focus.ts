// Moves the focus to the heading of a new screen, where screen reader users expect it. If an update removes the focused element,
// moves the focus to what surrounded it. Also keeps the focused element in view.
import { announce } from './screenReaders'

/** Slow, because the browser has to calculate the layout. */
const canTakeFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

/** Neither scrolls the page nor opens the phone's keyboard, unless the element is a text field. */
export const moveFocusTo = (element: HTMLElement): void => {
  // Elements such as headings can only be focused if their `tabindex` is set.
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
}

const findHeading = (page: Element): HTMLElement | null =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

// ---- When a screen opens ----

/** Uses the heading of a screen as the title of the window, and of the frame if the screen is in one. */
const updateTitle = (heading: Element) => {
  const title = heading.textContent?.trim()
  if (!title || title === document.title) return
  document.title = title
  window.parent.document.title = title
  window.frameElement?.setAttribute('title', title)
  if (heading === document.activeElement) announce(title)
}

/** True until a new screen has a visible heading. Some screens only show their heading after a later render. */
let shouldFocusHeading = true

const updateTitleAndInitialFocus = (page: HTMLElement) => {
  const heading = findHeading(page)
  if (!heading) return
  updateTitle(heading)
  if (!shouldFocusHeading || !canTakeFocus(heading)) return
  shouldFocusHeading = false
  const hasUserMovedFocus = document.activeElement !== document.body
  if (hasUserMovedFocus) return
  // Advertisements open in the main window, outside the frame of the screen.
  const advertisement = window.parent.document.activeElement?.closest('dialog')
  if (advertisement) advertisement.addEventListener('close', () => moveFocusTo(heading))
  else moveFocusTo(heading)
}

/** Called when a screen has just become visible, so that screen readers begin at its heading. */
export const focusHeading = (page: HTMLElement): void => {
  shouldFocusHeading = true
  // Wait until the browser has painted the screen.
  requestAnimationFrame(() => setTimeout(updateTitleAndInitialFocus, 0, page))
}

// ---- When the screen is updated ----

/**
 * If drawing the page removes the focused element, the focus moves to the nearest element around it that is still there,
 * so that keyboard and screen reader users needn't start at the top again.
 */
export const drawKeepingFocus = (page: HTMLElement, draw: () => void): void => {
  const focused = document.activeElement
  const elementsAround: Element[] = []
  if (focused && page.contains(focused))
    for (let element = focused; element !== page; element = element.parentElement as Element)
      elementsAround.push(element)
  draw()
  const hasLostFocus = elementsAround[0] && !canTakeFocus(elementsAround[0])
  const nearest = elementsAround.find(element => canTakeFocus(element) && element.textContent?.trim())
  if (hasLostFocus) moveFocusTo((nearest ?? findHeading(page) ?? page) as HTMLElement)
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
