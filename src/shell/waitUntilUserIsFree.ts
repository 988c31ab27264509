import { contentFrame } from '../core/navigation'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { persistent, session } from '../core/storage/stores'

/**
 * Elements that show that the user is busy: a focused field, an open list of options, a dialog, or a spinner. Anything else
 * that the user has to read or decide first has the attribute `data-first`.
 */
const busySigns = ':read-write:focus, :is(select:open), dialog[open], .ring, [data-first]'

/** Returns the page of the current screen if an advertisement wouldn't disturb the user there. */
const findIdlePage = () => {
  const contentDocument = contentFrame()?.contentDocument
  const page = contentDocument?.getElementById('AllPage')
  const hasUnsavedInput = page?.dataset.written
  if (document.hidden || page?.hidden !== false || hasUnsavedInput) return undefined
  // A change is being sent, or the user hasn't read yet whether it was saved.
  if (persistent.flashMessage || hasUnansweredNotice()) return undefined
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
 * Waits until a screen is loaded, the user has finished what they were typing, and has had two seconds to read. A tap starts
 * the two seconds again, because it may open another screen.
 */
export const waitUntilUserIsFree = async () => {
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
    for (const target of [document, page?.ownerDocument]) target?.addEventListener('pointerdown', onTouch)
  }
}
