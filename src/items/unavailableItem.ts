// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

/**
 * If a notification has opened the item, `offerOtherAccount` exists, and asks whether to switch accounts, because
 * the item may belong to another one. Otherwise, the next screen shows a message that the item is no longer
 * available.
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
