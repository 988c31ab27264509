// Where the keys go and where reading goes on. A new screen begins at its heading, and nobody falls out of one that is
// drawn anew. Nothing scrolls for it, and no keyboard opens.

const takesFocus = (element: Element) =>
  element.getClientRects().length > 0 && !element.closest(':disabled, [inert], [aria-hidden]')

const give = (element: HTMLElement) => {
  if (element.tabIndex < 0) element.tabIndex = -1
  element.focus({ preventScroll: true })
}

/** The heading names the window, too, and the frame around the screen. */
const nameAfter = (heading: Element) => {
  const title = heading.textContent?.trim()
  if (!title || title === document.title) return
  document.title = title
  window.parent.document.title = title
  window.frameElement?.setAttribute('title', title)
}

/** Some screens are named by what they show, in a heading of the second rank. */
const headingOf = (page: Element) =>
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
  if (document.activeElement === document.body && !above) give(heading)
}

/** For a screen that has just been shown. It is painted first. */
export const beginReading = (page: HTMLElement) => {
  begun = false
  requestAnimationFrame(() => setTimeout(begin, 0, page))
}

/** What took the place of an element that has gone: it stands behind the same neighbour. */
const successor = (parent: Element, before: Element | null) => {
  if (before && before.parentElement !== parent) return
  let next = before ? before.nextElementSibling : parent.firstElementChild
  // A field would open the keyboard, and an icon says nothing.
  while (next && (!takesFocus(next) || next.matches('input,textarea,svg'))) next = next.nextElementSibling
  return next
}

/** Draws a page. When that takes away what has the focus, what took its place gets it, or else what stands around it. */
export const keepFocus = (page: HTMLElement, draw: () => void) => {
  const held = document.activeElement
  const around: [parent: Element, before: Element | null][] = []
  if (held && page.contains(held)) {
    for (let at = held; at !== page; at = at.parentElement as Element) {
      around.push([at.parentElement as Element, at.previousElementSibling])
    }
  }
  draw()
  if (held && around.length && !takesFocus(held)) {
    const [parent, before = null] = around.find(([parent]) => takesFocus(parent)) ?? []
    const next = parent && (successor(parent, before) ?? parent)
    if (next) give((next.querySelector('h1') ?? next) as HTMLElement)
  }
  begin(page)
}
