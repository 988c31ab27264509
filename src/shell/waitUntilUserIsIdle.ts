import { findContentFrame } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent, session } from '../core/storage/stores'

/**
 * Matches elements that show that the user is busy: a focused field, an open list of options, a dialog, or a spinner.
 * Other elements that the user has to read first have the attribute `data-first`.
 */
const busyElements = ':read-write:focus, :is(select:open), dialog[open], .ring, [data-first]'

/**
 * Returns the content of the current screen, or undefined if an advertisement would disturb the user there. For example, the
 * user may be typing, or the screen may still be loading.
 */
const findIdlePage = () => {
  const contentDocument = findContentFrame()?.contentDocument
  const page = contentDocument?.getElementById('AllPage')
  const isVisible = !document.hidden && page?.hidden === false
  // `data-written` is set as soon as the user has typed something.
  const hasUnsavedInput = page?.dataset.written !== undefined
  // These messages are also stored while a change is being sent.
  const hasUnreadMessage = persistent.flashMessage !== '' || mustShowUnconfirmedChange()
  if (!isVisible || hasUnsavedInput || hasUnreadMessage) return undefined
  const isBusy = [contentDocument, window.parent.document].some(frame => frame?.querySelector(busyElements))
  return isBusy ? undefined : page
}

const checkIntervalMs = 500
/** The user has to be idle for two seconds. */
const requiredIdleChecks = 4

let lastTouchAt = 0
const onTouch = () => {
  lastTouchAt = performance.now()
}
/** True for half a second after a finger has touched the screen. `session.lastTap` only changes once the finger is lifted. */
const isTouching = () => performance.now() - lastTouchAt < checkIntervalMs

/**
 * Waits until an advertisement wouldn't interrupt the user: nothing may have happened on the screen for two seconds, neither
 * typing nor a tap nor the opening of another screen.
 */
export const waitUntilUserIsIdle = async (): Promise<void> => {
  let previousPage: HTMLElement | undefined
  let previousTap = ''
  let idleChecks = 0
  // If a finger has just touched the screen, the tap would hit the advertisement, so wait for another moment.
  while (idleChecks < requiredIdleChecks || isTouching()) {
    await new Promise(resolve => setTimeout(resolve, checkIntervalMs))
    // Undefined while the user is busy.
    const page = findIdlePage()
    const isUnchanged = page !== undefined && page === previousPage && previousTap === session.lastTap
    idleChecks = isUnchanged ? idleChecks + 1 : 0
    previousPage = page
    previousTap = session.lastTap
    // Another screen may have opened, so listen there as well. Adding the same listener again has no effect.
    for (const target of [document, page?.ownerDocument]) target?.addEventListener('pointerdown', onTouch)
  }
}
