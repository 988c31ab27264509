// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/**
 * Tells the user that the item is no longer available: usually with a message on the next screen. If the item was opened
 * from a notification, offers the user's other accounts instead, because it may belong to one of them.
 */
export const showItemUnavailableMessage = (): void => {
  // The cached list still contains the item.
  clearListCache()

  // The user may have deleted the item with a request that got no response. The next screen already says that the response
  // is missing.
  if (mustShowUnconfirmedChange()) return

  // The shell has this function if a notification has opened the current screen, until the user taps something there.
  const { offerOtherAccount } = mainWindow()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/**
 * Tells the user that the item is no longer available, and goes back. Never resolves, so that the caller doesn't
 * continue while the previous screen opens.
 */
export const showItemUnavailableAndGoBack = (): Promise<never> => {
  showItemUnavailableMessage()
  return deselectItemAndGoBack()
}
