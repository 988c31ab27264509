import { persistent } from '../core/storage/stores'
import type { AccountRow } from '../core/wire/accounts'
import { accountAccess } from '../core/wire/enteredAccount'

/** Tells the user if they have lost access to the account that was open on this phone. */
export const noticeLostAccount = (accounts: AccountRow[]): void => {
  // The summary of the open account is stored until the user leaves the account.
  const wasAccountOpen = persistent.accountSummary !== ''
  // For example "7 4<_>admin": the last user's id, the account's id and the user's role.
  const [lastUser, lastAccess = ''] = persistent.dataOwner.split(' ')
  const lastAccount = accountAccess.read(lastAccess).account
  const isStillListed = accounts.some(({ account }) => account === lastAccount)
  if (!wasAccountOpen || lastUser !== persistent.userId || isStillListed) return
  // Without its summary, the account no longer counts as open, so the message is only stored once.
  persistent.accountSummary = ''
  persistent.flashMessage ||= 'link'
}
