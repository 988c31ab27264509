// Stores which account is open, leaves it, and signs users out.
import { deviceField, deviceInfo } from '../device/info'
import { openScreen, redirectDelayMs, replaceAppWithScreen, waitUntilScreenCloses } from '../navigation'
import { clearAccountData, clearPreviousAccountData } from '../storage/resets'
import { persistent, session } from '../storage/stores'
import type { Decoded } from '../wire/codec'
import { accountAccess, accountSummary } from '../wire/enteredAccount'

/** Identifies the user in requests that are sent before an account is open. */
export const userOnThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  user: persistent.userId,
  language: persistent.language,
})

// ---- The open account ----

interface EnteredAccount extends Decoded<typeof accountAccess> {
  /** The servers replace it when the account changes. */
  accountToken: string
  /** The servers replace it when the user's access to the account changes. */
  linkToken: string
  /** Encoded: see `accountSummary`. */
  summary: string
}

/** Never resolves, because the home screen replaces the current one. */
export const openAccount = (account: EnteredAccount): Promise<never> => {
  persistent.accountAccess = accountAccess.write(account)
  persistent.accountChangeToken = account.accountToken
  persistent.linkChangeToken = account.linkToken
  persistent.accountSummary = account.summary
  // Stored separately, because the user can replace them.
  const { icon, logo } = accountSummary.read(account.summary)
  persistent.accountIcon = icon
  persistent.accountLogo = logo
  clearPreviousAccountData()
  // `Home` has to load the settings of the account before the shell opens.
  persistent.startScreen = 'Home'
  persistent.shellScreen = ''
  openScreen('Home', { delayMs: 500 })
  return waitUntilScreenCloses()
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
}

/** Leaves the account, but keeps the user signed in, and opens the list of accounts. */
export const leaveAccount = (): void => {
  // Record this first, because the phone may close the app before the account's data is deleted.
  persistent.hasLeftAccount = true
  persistent.startScreen = 'Compte_UserLogin'
  closeAccount()
  replaceAppWithScreen('Compte_UserLogin', redirectDelayMs)
}

/** Also leaves the account. Then opens the list of this phone's users, unless the caller opens the next screen. */
export const logOutUser = ({ opensNextScreen = true } = {}): void => {
  // Record first that nobody is signed in, because the phone may close the app before the user's data is deleted.
  persistent.userId = ''
  persistent.startScreen = 'Compte_User'
  closeAccount()
  persistent.userChangeToken = ''
  session.sessionToken = ''
  session.unsavedInput = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
  if (opensNextScreen) replaceAppWithScreen('Compte_User', 500)
}

// The names after `as` are those in the platform's documentation.
export { leaveAccount as Logout_compte, logOutUser as Logout_user }
