// Makes screen readers read what changes on the screen. They only notice changes in a live region that already exists,
// so `index.html` contains the element `spoken`. Screens in a frame use the `spoken` element of the main window,
// because it remains when they close.

/** The text that screen readers have read in the last second. */
let lastReadText = ''
let forgetTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Remembers text for a second, so that it isn't announced again. Call this when the focus moves to an element, because
 * screen readers then read its text.
 */
export const rememberTextReadAloud = (text: string): void => {
  lastReadText = text
  clearTimeout(forgetTimer)
  forgetTimer = setTimeout(() => {
    lastReadText = ''
  }, 1000)
}

interface AnnounceOptions {
  /** Called right before the announcement, which is dropped if this returns false. */
  isStillTrue?: () => boolean
  delayMs?: number
}

const maxAnnouncements = 4

const addToLiveRegion = (liveRegion: Element, text: string) => {
  const announcement = document.createElement('span')
  announcement.textContent = text
  liveRegion.append(announcement)
  if (liveRegion.childElementCount > maxAnnouncements) liveRegion.firstElementChild?.remove()
}

const announceNow = (text: string, options: AnnounceOptions) => {
  const page = window.parent.document
  const liveRegion = page.getElementById('spoken')
  const isOutdated = options.isStillTrue?.() === false
  const wasJustRead = lastReadText.includes(text)
  if (!liveRegion || isOutdated || wasJustRead) return
  // Screen readers ignore everything outside an open dialog, so wait until it closes, which also removes it.
  const openDialog = page.querySelector('dialog')
  if (openDialog) {
    openDialog.addEventListener('close', () => announce(text, options))
    return
  }
  rememberTextReadAloud(text)
  addToLiveRegion(liveRegion, text)
}

/** Makes screen readers read a text, unless they have just read it. */
export const announce = (text: string, options: AnnounceOptions = {}): void => {
  // Wait a moment before announcing texts such as "Loading…", because loading usually finishes sooner.
  const { delayMs = text.endsWith('…') ? 200 : 0 } = options
  const announceText = () => announceNow(text, options)
  if (delayMs) setTimeout(announceText, delayMs)
  // The current code may still redraw the screen and move the focus, which would interrupt the announcement. Unlike a
  // timer, a microtask also runs if the screen closes right afterwards.
  else queueMicrotask(announceText)
}
