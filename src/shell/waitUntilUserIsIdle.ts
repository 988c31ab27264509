import { findContentFrame } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent, session } from '../core/storage/stores'

/**
 * Matches elements that show that the user is busy: a focused field, an open list of options, a dialog, or a spinner.
 * Other elements that the user has to read first have the attribute `data-first`.
 */
const busySigns = ':read-write:focus, :is(select:open), dialog[open], .ring, [data-first]'

/** Returns the content of the current screen, or undefined if an advertisement would disturb the user there. */
const findIdlePage = () => {
  const contentDocument = findContentFrame()?.contentDocument
  const page = contentDocument?.getElementById('AllPage')
  const isVisible = !document.hidden && page?.hidden === false
  const hasUnsavedInput = page?.dataset.written
  if (!isVisible || hasUnsavedInput) return undefined
  // A change is being sent, or the user hasn't read yet whether it was saved.
  if (persistent.flashMessage || mustShowUnconfirmedChange()) return undefined
  const isBusy = [contentDocument, window.parent.document].some(frame => frame?.querySelector(busySigns))
  return isBusy ? undefined : page
}

const checkIntervalMs = 500
/** The user has to be idle for two seconds. */
const requiredIdleChecks = 4

let lastTouchAt = 0
const onTouch = () => {
  lastTouchAt = performance.now()
}
const isTouching = () => performance.now() - lastTouchAt < checkIntervalMs

/**
 * Waits until the user has neither typed nor tapped anything for two seconds, on a screen that has finished loading.
 * Advertisements then don't interrupt anything.
 */
export const waitUntilUserIsIdle = async (): Promise<void> => {
  let previousPage: HTMLElement | undefined
  let previousTap = ''
  let idleChecks = 0
  while (idleChecks < requiredIdleChecks || isTouching()) {
    await new Promise(resolve => setTimeout(resolve, checkIntervalMs))
    const page = findIdlePage()
    const isUnchanged = page !== undefined && page === previousPage && previousTap === session.lastTap
    idleChecks = isUnchanged ? idleChecks + 1 : 0
    previousPage = page
    previousTap = session.lastTap
    // Another screen may have opened, so listen there as well. Adding the same listener again has no effect.
    for (const target of [document, page?.ownerDocument]) target?.addEventListener('pointerdown', onTouch)
  }
}
