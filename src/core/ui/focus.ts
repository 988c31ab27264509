// Where the keys go and where reading goes on. A new screen begins at its heading, and nobody falls out of one that is
// drawn anew. Nothing scrolls for it, and no keyboard opens.

import { announce, markSaid, startSpeaking } from './liveRegion'

const takesFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

export const moveFocus = (element: HTMLElement) => {
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
  markSaid(element.textContent ?? '')
}

/** Room for what comes into sight: it keeps clear of what stays at the bottom of the screen. */
export const setScrollPadding = (of: Node) => {
  const foot = document.querySelector<HTMLElement>('.foot')
  const height = foot && !foot.contains(of) ? foot.offsetHeight + 12 : 0
  document.documentElement.style.scrollPaddingBottom = `${height}px`
}

/** The browser brings what takes the focus into sight; then the keyboard may take the lower half of the window. */
export const keepFocusInSight = () => {
  document.addEventListener('focusin', ({ target }) => setScrollPadding(target as Node))
  window.addEventListener('resize', () => {
    const field = document.activeElement
    if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' })
  })
}

/** The heading names the window, too, and the frame around the screen. */
const nameAfter = (heading: Element) => {
  const title = heading.textContent?.trim()
  const { title: before } = document
  if (!title || title === before) return
  document.title = title
  window.parent.document.title = title
  window.frameElement?.setAttribute('title', title)
  // What came behind it once it had been read, like the name of the thing that the screen is about.
  if (heading === document.activeElement) announce(title.replace(before, ''))
}

/** Some screens are named by what they show, in a heading of the second rank. */
export const headingOf = (page: Element) =>
  page.querySelector<HTMLElement>('h1:not([hidden]), [aria-level="1"]') ?? page.querySelector('h2')

let begun = false

/** Begins at the heading as soon as there is one, unless the focus is somewhere already. */
const begin = (page: HTMLElement) => {
  const heading = headingOf(page)
  if (!heading) return
  nameAfter(heading)
  if (begun || !takesFocus(heading)) return
  begun = true
  // What lies over the shell keeps the keys.
  const above = window.parent.document.activeElement?.closest('dialog')
  if (document.activeElement === document.body && !above) moveFocus(heading)
  startSpeaking()
}

/** For a screen that has just been shown. It is painted first. */
export const beginReading = (page: HTMLElement) => {
  begun = false
  requestAnimationFrame(() => setTimeout(begin, 0, page))
  // Not every screen has a heading.
  setTimeout(startSpeaking, 2000)
}

/** An empty box says nothing, nor does an icon, and a field would open the keyboard. */
const speaks = (element: Element) =>
  takesFocus(element) &&
  (element.textContent?.trim() || element.matches('button[aria-label]')) &&
  !element.matches('textarea')

/** What stood somewhere and before it, the nearest first. */
type Place = Element[]

/** What follows where something was. Behind the last one of a list that is the one before it. */
const successor = (parent: Element, place: Place) => {
  const stays = place.find(({ parentElement }) => parentElement === parent)
  let next = stays ? stays.nextElementSibling : parent.firstElementChild
  while (next && !speaks(next)) next = next.nextElementSibling
  return next ?? (takesFocus(place[0] as Element) ? undefined : place.find(speaks))
}

/** Draws a page. When that takes away what has the focus, what came in its place gets it, or else a new heading. */
export const keepFocus = (page: HTMLElement, draw: () => void) => {
  const focused = document.activeElement
  const around: [parent: Element, place: Place][] = []
  if (focused && page.contains(focused)) {
    for (let at = focused; at !== page; at = at.parentElement as Element) {
      const place: Place = []
      for (let one: Element | null = at; one; one = one.previousElementSibling) place.push(one)
      around.push([at.parentElement as Element, place])
    }
  }
  draw()
  if (focused && around.length && !takesFocus(focused)) {
    const heading = headingOf(page)
    let next: Element | undefined
    // Under another heading begins something else.
    if (heading?.textContent?.trim() === document.title)
      for (const [parent, place] of around) next ??= successor(parent, place)
    next ??= heading ?? page
    moveFocus((next.querySelector('h1') ?? next) as HTMLElement)
  }
  begin(page)
}
