// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { leaveItem } from './navigation'

/** Tells the user that the item is no longer available, in most cases with a message on the next screen. */
export const reportUnavailableItem = () => {
  // The cached list still contains the item.
  clearListCache()

  // The user may have deleted the item with a request that got no response. The next screen already says so.
  if (hasUnansweredNotice()) return

  // The shell only has this function if a notification has opened the item, which may belong to another account.
  const { offerOtherAccount } = shell()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/** Leaves the screen of an item that is no longer available. */
export const leaveUnavailableItem = () => {
  reportUnavailableItem()
  return leaveItem()
}
