import { openScreenThatReturnsHere } from '../core/back'
import { findContentFrame } from '../core/navigation'
import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/** Makes the next screen show the messages of the current one again, because the user may not have read them yet. */
export const keepMessagesForNextScreen = (): void => {
  const page = findContentFrame()?.contentDocument
  const notice = page?.getElementById('unanswered')
  const isStillVisible = notice && notice.getBoundingClientRect().bottom >= 0
  // Makes the next screen show the notice about a request without a response, too.
  if (isStillVisible) recordUnconfirmedChange()
  persistent.flashMessage ||= page?.querySelector<HTMLElement>('[data-news]')?.dataset.news ?? ''
}

/** Opens a screen for news, while the user is doing something else. Going back returns to the current screen. */
export const openScreenKeepingMessages = (screen: ScreenName): void => {
  keepMessagesForNextScreen()
  openScreenThatReturnsHere(screen, { target: 'content' })
}
