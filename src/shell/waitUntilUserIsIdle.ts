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
  // Also true while a change is being sent, because a message is stored for the case that the user leaves the screen.
  const hasMessageForNextScreen = persistent.flashMessage !== '' || mustShowUnconfirmedChange()
  if (!isVisible || hasUnsavedInput || hasMessageForNextScreen) return undefined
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

/** Returns a function that checks whether the user has done nothing since the last check: no typing, no tap, no new screen. */
const createIdleCheck = () => {
  let previousPage: HTMLElement | undefined
  let previousTap = ''
  return () => {
    // Undefined while the user is busy, for example typing.
    const page = findIdlePage()
    const isIdle = page !== undefined && page === previousPage && previousTap === session.lastTap
    previousPage = page
    previousTap = session.lastTap
    // Another screen may have opened, so listen there as well. Adding the same listener again has no effect.
    for (const target of [document, page?.ownerDocument]) target?.addEventListener('pointerdown', onTouch)
    return isIdle
  }
}

/** Waits for a moment when an advertisement doesn't interrupt the user: nothing may have happened for two seconds. */
export const waitUntilUserIsIdle = async (): Promise<void> => {
  const checkIsIdle = createIdleCheck()
  let idleChecks = 0
  // If a finger has just touched the screen, its tap would hit the advertisement.
  while (idleChecks < requiredIdleChecks || isTouching()) {
    await new Promise(resolve => setTimeout(resolve, checkIntervalMs))
    idleChecks = checkIsIdle() ? idleChecks + 1 : 0
  }
}
