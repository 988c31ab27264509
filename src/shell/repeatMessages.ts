import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { findContentFrame } from '../core/shell'
import { persistent } from '../core/storage/stores'

/** Makes the next screen show the messages of the current one again, because the user may not have read them yet. */
export const repeatMessagesOnNextScreen = (): void => {
  const page = findContentFrame()?.contentDocument
  // Says that a change may not have been saved.
  const notice = page?.getElementById('unanswered')
  const hasScrolledPastNotice = notice && notice.getBoundingClientRect().bottom < 0
  // There is no new unconfirmed change, but recording one makes the next screen show the notice again.
  if (notice && !hasScrolledPastNotice) recordUnconfirmedChange()
  // `data-news` contains the message that the page displays. If a newer message is already stored, keep the newer one.
  persistent.flashMessage ||= page?.querySelector<HTMLElement>('[data-news]')?.dataset.news ?? ''
}
