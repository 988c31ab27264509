import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { findContentFrame } from '../core/shell'

/**
 * Matches elements that show that the user is busy: a focused field, an open list of options, a dialog, or a spinner. Other
 * elements that an advertisement must not cover have the attribute `data-first`.
 */
const busyElements = ':read-write:focus, :is(select:open), dialog[open], .ring, [data-first]'

/** Returns undefined if an advertisement would disturb the user, for example while they are typing. */
const findIdlePage = () => {
  const contentDocument = findContentFrame()?.contentDocument
  const page = contentDocument?.getElementById('AllPage')
  const isVisible = !document.hidden && page?.hidden === false
  const hasUnsavedInput = page?.dataset.written !== undefined
  if (!isVisible || hasUnsavedInput || mustShowUnconfirmedChange()) return undefined
  // This code runs in the shell or in its header, and `window.parent` is the shell in both cases.
  const isBusy = [contentDocument, window.parent.document].some(pageDocument =>
    pageDocument?.querySelector(busyElements),
  )
  return isBusy ? undefined : page
}

const checkIntervalMs = 500
const requiredIdleMs = 2000

let lastTouchAt = 0
const recordTouch = () => {
  lastTouchAt = performance.now()
}

/**
 * Records touches on the current screen, and on the shell or its header, whichever runs this code. Can be called repeatedly,
 * because adding the same listener again has no effect.
 */
const listenForTouches = (page?: HTMLElement) => {
  document.addEventListener('pointerdown', recordTouch)
  page?.ownerDocument.addEventListener('pointerdown', recordTouch)
}

/**
 * True for half a second after a finger has touched the screen. An advertisement that opened during this time could be tapped
 * by accident.
 */
const isTouching = () => performance.now() - lastTouchAt < checkIntervalMs

/** Waits until an advertisement wouldn't interrupt the user: the same screen has to be idle for two seconds, without a tap. */
export const waitUntilUserIsIdle = async (): Promise<void> => {
  let idleMs = 0
  let previousPage: HTMLElement | undefined
  while (idleMs < requiredIdleMs || isTouching()) {
    await new Promise(resolve => setTimeout(resolve, checkIntervalMs))
    const page = findIdlePage()
    const isPageStillIdle = page !== undefined && page === previousPage
    idleMs = isPageStillIdle && !isTouching() ? idleMs + checkIntervalMs : 0
    previousPage = page
    // Another screen may have opened since the last check.
    listenForTouches(page)
  }
}
