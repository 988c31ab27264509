// Tells users that an item is no longer available, for example because a colleague has deleted it.
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { deselectItemAndGoBack } from './navigation'

export const explainUnavailableItem = (): void => {
  // The cached list still contains the item.
  clearListCache()
  // The next screen already says that a change, such as deleting the item, got no response.
  if (mustShowUnconfirmedChange()) return
  const { offerOtherAccount } = mainWindow()
  // Only exists if a notification has led to the item, which may belong to another of the user's accounts.
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/** Never resolves, so that the caller doesn't continue while the previous screen opens. */
export const showItemUnavailableAndGoBack = (): Promise<never> => {
  explainUnavailableItem()
  return deselectItemAndGoBack()
}
