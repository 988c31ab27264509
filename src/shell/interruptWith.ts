import { openWithReturn } from '../core/back'
import { contentFrame } from '../core/navigation'
import { noteUnanswered } from '../core/request/unanswered'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/** If the screen that is taken away was telling what became of an action, the next one does, unless they had scrolled on. */
export const tellAgain = () => {
  const page = contentFrame()?.contentDocument
  const notice = page?.getElementById('unanswered')
  if (notice && notice.getBoundingClientRect().bottom >= 0) noteUnanswered()
  persistent.flashMessage ||= page?.querySelector<HTMLElement>('[data-news]')?.dataset.news ?? ''
}

/** Opens what comes while the person does something else, and the way back leads there. */
export const interruptWith = (screen: ScreenName) => {
  tellAgain()
  openWithReturn(screen, { target: 'content' })
}
