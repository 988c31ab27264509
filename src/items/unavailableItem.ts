// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/**
 * Used when an item isn't available. If a notification has opened the item, it may belong to another account, so
 * `offerOtherAccount` asks the user whether to switch accounts. This function only exists after a notification.
 * Otherwise, the next screen shows a message that the item is gone.
 */
const offerOtherAccountOrSetMessage = () => {
  const { offerOtherAccount } = mainWindow()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/**
 * Tells the user why the item can't be shown, and clears the cached list, which still contains it. If the user may have
 * deleted the item themselves, the next screen already shows a notice that there was no response to that.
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
