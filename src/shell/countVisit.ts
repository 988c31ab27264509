import { currentAccount, isGuest } from '../core/account/currentAccount'
import { Site } from '../core/constants'
import { persistent } from '../core/storage/stores'

/**
 * Counts the visit by loading a page of the product's web site, with the visitor's details in the query. The query isn't
 * encoded, because the page doesn't decode it.
 */
export const countVisit = (): void => {
  const { kind, name } = currentAccount()
  const visitor = isGuest() ? 'GUEST' : `${persistent.city}_${kind}_${name}@${persistent.userName}`
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.src = `${Site}statistics.html?${visitor}`
  document.body.append(frame)
}
