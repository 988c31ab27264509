import { openScreenThatReturnsHere } from '../core/back'
import { findContentFrame } from '../core/navigation'
import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/**
 * If the current screen says that a change may not have been saved, makes the next screen say so, too. The user has read the
 * notice if they have scrolled past it.
 */
const keepUnconfirmedChangeNotice = (page?: Document | null) => {
  const notice = page?.getElementById('unanswered')
  const isVisible = notice && notice.getBoundingClientRect().bottom >= 0
  // There is no new change, but this record makes the next screen show the notice.
  if (isVisible) recordUnconfirmedChange()
}

/**
 * If an alert shows a message that an earlier screen had stored, stores this message again, so that the next screen shows it.
 * Keeps a newer message that is already stored.
 */
const keepFlashMessage = (page?: Document | null) => {
  const messageAlert = page?.querySelector<HTMLElement>('[data-news]')
  persistent.flashMessage ||= messageAlert?.dataset.news ?? ''
}

/** Makes the next screen show the messages of the current one again, because the user may not have read them yet. */
export const keepMessagesForNextScreen = (): void => {
  const page = findContentFrame()?.contentDocument
  keepUnconfirmedChangeNotice(page)
  keepFlashMessage(page)
}

/** Opens a screen for news, while the user is doing something else. Going back returns to the current screen. */
export const openScreenKeepingMessages = (screen: ScreenName): void => {
  keepMessagesForNextScreen()
  openScreenThatReturnsHere(screen, { target: 'content' })
}
