// Stores which account the user selects, opens and leaves, and signs users out.
import { deviceField, deviceInfo } from '../device/info'
import { openScreen, redirectDelayMs, replaceAppWithScreen } from '../navigation'
import { discardUnsavedInput } from '../request/unsavedInput'
import { clearAccountData, clearPreviousAccountData } from '../storage/resets'
import { persistent, session } from '../storage/stores'
import type { AccountRow } from '../wire/accounts'
import { type Decoded, rawText, separatedFields } from '../wire/codec'
import { accountAccess, accountSummary } from '../wire/enteredAccount'
import { accountKindLabel } from './currentAccount'

/** Identifies the user in requests that are sent before an account is open. */
export const userOnThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  user: persistent.userId,
  language: persistent.language,
})

// ---- The account that the user has tapped, until the servers let them enter it ----

const selectedAccountCodec = separatedFields('<@>', {
  account: rawText,
  role: rawText,
  /** From the sign-in that returned the list. Entering the account returns no new one. */
  sessionToken: rawText,
  /** The servers replace it when the account changes. */
  accountToken: rawText,
  /** The id of the user's access to the account. */
  link: rawText,
  /** The servers replace it when this access changes. */
  linkToken: rawText,
  /** The encoded summary of the account, or "vide" if there is none. */
  summary: rawText,
})
type SelectedAccount = Decoded<typeof selectedAccountCodec>

/** Returns "vide" if there is no summary. Otherwise, the label of the account's kind is its last field. */
const encodeSummary = (summary: AccountRow['summary']) =>
  summary ? `${accountSummary.write(summary)}<_>${accountKindLabel(summary.kind) ?? ''}` : 'vide'

export const selectAccount = ({ summary, ...account }: AccountRow): void => {
  const { sessionToken } = session
  session.chosenAccount = selectedAccountCodec.write({ ...account, sessionToken, summary: encodeSummary(summary) })
  persistent.isEnteringAccount = 'ON'
}

/** Returns undefined if no account is selected. */
export const selectedAccount = () => {
  // The session store is empty if the app was closed after the selection.
  const isSelected = persistent.isEnteringAccount === 'ON' && session.chosenAccount !== ''
  return isSelected ? selectedAccountCodec.read(session.chosenAccount) : undefined
}

export const forgetSelectedAccount = (): void => {
  persistent.isEnteringAccount = 'OFF'
  // All windows of a browser share the value above. If it's set in another window, this one mustn't open its old selection.
  session.chosenAccount = ''
}

// ---- The open account ----

export const storeCurrentAccount = (account: Omit<SelectedAccount, 'sessionToken' | 'link'>): void => {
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
  // The user has just opened the account again, so only tell them whether a change has failed, not that the account changed.
  if (!hasSwitchedAccount) persistent.flashMessage = persistent.flashMessage.replace(/(,,,)?account$/, '')
  openScreen('Home', { delayMs: 500 })
}

/** The user has to open an account again. Keeps the account's data, such as its cart, because they may open the same one. */
export const forgetCurrentAccount = (): void => {
  persistent.accountAccess = ''
  persistent.startScreen = 'Compte_UserLogin'
}

// ---- Leaving the account, or signing out ----

/** Deletes the account's data, such as its cart, and which account is open. */
const closeAccount = () => {
  clearAccountData()
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  // If the user has just selected another account, don't open it.
  forgetSelectedAccount()
}

/** Leaves the account, but keeps the user signed in, and opens the list of accounts. */
export const leaveAccount = (): void => {
  // Record this first, because the phone may close the app before the account's data is deleted.
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = 'Compte_UserLogin'
  closeAccount()
  replaceAppWithScreen('Compte_UserLogin', redirectDelayMs)
}

/** Leaves an account that the user has just transferred to somebody else. The next screen confirms the transfer. */
export const leaveAccountWithNewOwner = (): void => {
  leaveAccount()
  // Store this message last, because leaving the account deletes earlier messages.
  persistent.flashMessage = 'handedOver'
}

/** Also leaves the account. Then opens the list of this phone's users, unless the caller opens the next screen. */
export const logOutUser = ({ opensNextScreen = true } = {}): void => {
  // Record first that nobody is signed in, because the phone may close the app before the user's data is deleted.
  persistent.userId = ''
  persistent.startScreen = 'Compte_User'
  closeAccount()
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
  if (opensNextScreen) replaceAppWithScreen('Compte_User', 500)
}

// The names after `as` are those in the platform's documentation.
export { leaveAccount as Logout_compte, logOutUser as Logout_user }
