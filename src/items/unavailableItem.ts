// Tells users that an item is no longer available, for example because a colleague has deleted it.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/**
 * Offers to switch accounts if a notification has opened the item, because the item may belong to another account.
 * Otherwise, the next screen shows a message that the item is gone. `offerOtherAccount` only exists after a
 * notification.
 */
const offerOtherAccountOrSetMessage = () => {
  const { offerOtherAccount } = mainWindow()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/**
 * Tells the user that the item is no longer available, and clears the cached list, which still contains the item. No
 * message is added if the next screen already says that a change, such as deleting the item, got no response.
 */
export const explainUnavailableItem = (): void => {
  clearListCache()
  if (!mustShowUnconfirmedChange()) offerOtherAccountOrSetMessage()
}

/**
 * Tells the user that the item is no longer available, and goes back. Never resolves, so that the caller doesn't
 * continue while the previous screen opens.
 */
export const showItemUnavailableAndGoBack = (): Promise<never> => {
  explainUnavailableItem()
  return deselectItemAndGoBack()
}
