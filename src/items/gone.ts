import { session } from '../core/storage/stores'
import { leaveItem } from './ways'

/** The next screen says why the person isn't where they meant to be. */
export const tellGone = () => {
  session.news = 'gone'
}

/** Somebody else has taken the item away. */
export const leaveGone = () => {
  tellGone()
  return leaveItem()
}
