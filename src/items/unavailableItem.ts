// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/** Tells the user that the item is no longer available. */
export const showItemUnavailableMessage = (): void => {
  // The cached list still contains the item.
  clearListCache()

  // The user may have deleted the item themselves, but the response hasn't arrived. The next screen shows a notice
  // about this, which is enough.
  if (mustShowUnconfirmedChange()) return

  // Only defined if a notification has opened the screen. The item may then belong to another of the user's accounts.
  const { offerOtherAccount } = mainWindow()
  if (offerOtherAccount) {
    offerOtherAccount()
    return
  }
  // The next screen shows this message.
  persistent.flashMessage = 'gone'
}

/**
 * Tells the user that the item is no longer available, and goes back. Never resolves, so that the caller doesn't
 * continue while the previous screen opens.
 */
export const showItemUnavailableAndGoBack = (): Promise<never> => {
  showItemUnavailableMessage()
  return deselectItemAndGoBack()
}
