import { contentFrame } from '../core/navigation'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { persistent, session } from '../core/storage/stores'

/**
 * What a person is at. The browser knows what they fill in, unless it can't tell whether a list of choices is open, and
 * whatever loads turns a ring. All else that they have to read, decide or watch first says so itself by `data-first`.
 */
const first = ':read-write:focus, :is(select:open), dialog[open], .ring, [data-first]'

/** The screen of a person who does nothing there that an advertisement would disturb. */
const freeScreen = () => {
  const page = contentFrame()?.contentDocument
  const screen = page?.getElementById('AllPage')
  if (document.hidden || screen?.hidden !== false || screen.dataset.written) return
  // A change is on its way, or nobody has read yet what became of it.
  if (persistent.flashMessage || hasUnansweredNotice()) return
  return [page, window.parent.document].some(one => one?.querySelector(first)) ? undefined : screen
}

/** When a finger last came down: it may be tapping. */
let touched = 0
const onTouch = () => {
  touched = performance.now()
}

/**
 * Waits until a person has arrived, written what they write, and had two seconds to read what became of it. Whoever has just
 * tapped is on their way to something else.
 */
export const untilFree = async () => {
  let before: HTMLElement | undefined
  let tapped = ''
  for (let turns = 0; turns < 4 || performance.now() - touched < 500; ) {
    await new Promise(next => setTimeout(next, 500))
    const screen = freeScreen()
    turns = screen && screen === before && tapped === session.lastTap ? turns + 1 : 0
    before = screen
    tapped = session.lastTap
    for (const one of [document, screen?.ownerDocument]) one?.addEventListener('pointerdown', onTouch)
  }
}
