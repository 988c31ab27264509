import { waitUntilScreenCloses } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { itemState } from '../core/wire/items'
import { openItemScreen, ownItemPage } from './navigation'
import type { OwnItem } from './ownItems'
import type { Publication } from './publication'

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
