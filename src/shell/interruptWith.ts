import { openWithReturn } from '../core/back'
import { contentFrame } from '../core/navigation'
import { noteUnanswered } from '../core/request/unanswered'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/** Makes the next screen repeat the messages of the current one, because the user may not have read them yet. */
export const carryOverNotices = () => {
  const page = contentFrame()?.contentDocument
  const notice = page?.getElementById('unanswered')
  const isStillVisible = notice && notice.getBoundingClientRect().bottom >= 0
  if (isStillVisible) noteUnanswered()
  persistent.flashMessage ||= page?.querySelector<HTMLElement>('[data-news]')?.dataset.news ?? ''
}

/** Opens a screen that the user hasn't asked for. Going back returns to the current one. */
export const interruptWith = (screen: ScreenName) => {
  carryOverNotices()
  openWithReturn(screen, { target: 'content' })
}
