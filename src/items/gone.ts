import { forgetList } from '../core/lists/listCache'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { leaveItem } from './navigation'

/** The next screen says why the person isn't where they meant to be, unless it tells of their own change to it. */
export const tellGone = () => {
  // The list still shows it.
  forgetList()
  if (hasUnansweredNotice()) return
  const { tellElsewhere } = shell()
  if (tellElsewhere) tellElsewhere()
  else persistent.flashMessage = 'gone'
}

/** Somebody else has taken the item away. */
export const leaveGone = () => {
  tellGone()
  return leaveItem()
}
