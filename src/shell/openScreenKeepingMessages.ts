import { openScreenThatReturnsHere } from '../core/back'
import { findContentFrame } from '../core/navigation'
import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/**
 * If the current screen says that a change may not have been saved, makes the next screen say so, too. The user has read the
 * notice if they have scrolled past it.
 */
const keepUnconfirmedChangeNotice = (page: Document) => {
  const notice = page.getElementById('unanswered')
  const isVisible = notice !== null && notice.getBoundingClientRect().bottom >= 0
  // The next screen then shows the notice as if there was another change without a response.
  if (isVisible) recordUnconfirmedChange()
}

/** If an alert with a stored message is open, stores its message again, so that the next screen shows it. */
const keepFlashMessage = (page: Document) => {
  const openAlert = page.querySelector<HTMLElement>('[data-news]')
  persistent.flashMessage ||= openAlert?.dataset.news ?? ''
}

/** Makes the next screen show the messages of the current one again, because the user may not have read them yet. */
export const keepMessagesForNextScreen = (): void => {
  const page = findContentFrame()?.contentDocument
  if (!page) return
  keepUnconfirmedChangeNotice(page)
  keepFlashMessage(page)
}

/** Opens a screen for news, while the user is doing something else. Going back returns to the current screen. */
export const openScreenKeepingMessages = (screen: ScreenName): void => {
  keepMessagesForNextScreen()
  openScreenThatReturnsHere(screen, { target: 'content' })
}
