// For items that can't be shown any more, for example because a colleague has deleted them.
import { clearListCache } from '../core/lists/listCache'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { leaveItem } from './navigation'

/** Makes the next screen tell the user that the item is no longer available. */
export const reportUnavailableItem = () => {
  // The cached list still contains the item.
  clearListCache()

  // The user may have deleted the item with a request that got no response. The next screen already asks them to check
  // that.
  if (hasUnansweredNotice()) return

  // If a notification has opened the item, it may belong to another account of the user. The shell then offers to
  // switch.
  const { offerOtherAccount } = shell()
  if (offerOtherAccount) offerOtherAccount()
  else persistent.flashMessage = 'gone'
}

/** Leaves the screen of an item that is no longer available. */
export const leaveUnavailableItem = () => {
  reportUnavailableItem()
  return leaveItem()
}
