// What the app does if an item has been deleted, or can no longer be edited, for example because of a colleague.
import { waitUntilScreenCloses } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { itemState } from '../core/wire/items'
import { deselectItemAndGoBack, openItemScreen, ownItemPage } from './navigation'
import type { OwnItem, Publication } from './publication'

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

/** If a colleague has submitted or deleted the item, opens its page, and never resolves. */
export const loadEditableItemOrLeave = async (publication: Publication, id: string): Promise<OwnItem> => {
  const { ownItems, createForm } = publication.kind
  const item = await ownItems.loadItem(id, 'form')
  // Without a form for the text, the user is changing photos, which is possible in any state.
  if (item && (!createForm || item.state === itemState.draft)) return item
  // "This draft has already been sent". If the draft was deleted, its page goes back, and tells the user itself.
  if (item) persistent.flashMessage = 'moved'
  openItemScreen(publication, ownItemPage, { delayMs: 0 })
  return waitUntilScreenCloses()
}
