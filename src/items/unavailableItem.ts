// Tells users that an item is no longer available, for example because a colleague has deleted it.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/**
 * Offers to switch accounts if the item may belong to another account. Otherwise, the next screen shows a message that
 * the item is gone.
 */
const offerOtherAccountOrSetMessage = () => {
  const { offerOtherAccount } = mainWindow()
  // This function only exists if the user has opened the item from a notification.
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/** Tells the user that the item is no longer available. */
export const explainUnavailableItem = (): void => {
  // The cached list still contains the item.
  clearListCache()
  // Add no message if the next screen already says that a change, such as deleting the item, got no response.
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
