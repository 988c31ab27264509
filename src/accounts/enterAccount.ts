// Makes an account the current one, and notices if the user has lost access to it.
import { openScreen } from '../core/navigation'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { clearPreviousAccountData } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import type { AccountRow } from '../core/wire/accounts'
import { accountAccess, accountSummary } from '../core/wire/enteredAccount'

interface AccountToEnter {
  account: string
  role: string
  accountToken: string
  linkToken: string
  /** The encoded summary of the account, or "vide" if there is none. */
  summary: string
}

export const storeCurrentAccount = (account: AccountToEnter): void => {
  persistent.accountAccess = accountAccess.write(account)
  persistent.accountChangeToken = account.accountToken
  persistent.linkChangeToken = account.linkToken
  persistent.accountSummary = account.summary
  // Stored separately, because the user can replace them. "vide" stands for a missing picture.
  const { icon, logo } = accountSummary.read(account.summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

export const openCurrentAccountHome = (): void => {
  // True if the phone still had data of another account or user, which is now deleted.
  const hasSwitchedAccount = clearPreviousAccountData()
  // `Home` has to load the settings of the account before the shell opens.
  persistent.startScreen = 'Home'
  persistent.shellScreen = ''
  // Otherwise, the form for a new account would open again.
  discardUnsavedInput()
  // The user has just opened the account again, so don't tell them that it has changed.
  if (!hasSwitchedAccount && persistent.flashMessage === 'account') persistent.flashMessage = ''
  openScreen('Home', { delayMs: 500 })
}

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
