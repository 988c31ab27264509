// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/** Tells the user why the item can't be shown: in an alert, or with a message on the next screen. */
export const explainUnavailableItem = (): void => {
  // The cached list still contains the item.
  clearListCache()
  // The user may have deleted the item themselves. The next screen shows a notice that there was no response to that.
  if (mustShowUnconfirmedChange()) return

  // Only defined if a notification has opened the item, which may belong to another of the user's accounts.
  const { offerOtherAccount } = mainWindow()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/**
 * Tells the user that the item is no longer available, and goes back. Never resolves, so that the caller doesn't
 * continue while the previous screen opens.
 */
export const showItemUnavailableAndGoBack = (): Promise<never> => {
  explainUnavailableItem()
  return deselectItemAndGoBack()
}
