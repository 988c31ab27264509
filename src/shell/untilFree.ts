import { contentFrame } from '../core/navigation'
import { persistent } from '../core/storage/stores'

/** What the person has to read now, like that an order got no answer. */
export const urgentNotice = '.notice:is(.tone_orange, .tone_red):not(#unchecked)'

const isFree = () => {
  const page = contentFrame()?.contentDocument
  const screen = page?.getElementById('AllPage')
  if (screen?.hidden !== false || screen.dataset.written || persistent.news) return false
  const holds = `:read-write:focus, dialog[open], [data-unread], .still .ring, ${urgentNotice}`
  return ![page, window.parent.document].some(one => one?.querySelector(holds))
}

/** Waits until a person has arrived, written what they write, and had a moment to read what became of it. */
export const untilFree = async () => {
  for (let calm = 0; calm < 3; ) {
    await new Promise(next => setTimeout(next, 500))
    calm = isFree() ? calm + 1 : 0
  }
}
