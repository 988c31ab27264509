import { contentFrame } from '../core/navigation'
import { persistent } from '../core/storage/stores'

/** What the person has to read now, like that an order got no answer. */
export const urgentNotice = '.notice:is(.tone_orange, .tone_red):not(#unchecked)'

/** The screen of a person who does nothing there that an advertisement would disturb. */
const freeScreen = () => {
  const page = contentFrame()?.contentDocument
  const screen = page?.getElementById('AllPage')
  if (document.hidden || screen?.hidden !== false || screen.dataset.written || persistent.news) return
  // How far an own item is stands there for good.
  const holds = `:read-write:focus, dialog[open], .asked, [data-saving], .still .ring, ${urgentNotice}:not(#standing)`
  return [page, window.parent.document].some(one => one?.querySelector(holds)) ? undefined : screen
}

/** Waits until a person has arrived, written what they write, and had two seconds to read what became of it. */
export const untilFree = async () => {
  let before: HTMLElement | undefined
  for (let turns = 0; turns < 4; ) {
    await new Promise(next => setTimeout(next, 500))
    const screen = freeScreen()
    turns = screen && screen === before ? turns + 1 : 0
    before = screen
  }
}
