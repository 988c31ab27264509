// Leaves the account, or signs the user out.
import { redirectDelayMs, replaceAppWithScreen } from '../navigation'
import { clearAccountData } from '../storage/resets'
import { persistent, session } from '../storage/stores'

export const accountListScreen = 'Compte_UserLogin'
const userListScreen = 'Compte_User'

/** Deletes the account's data, such as its cart, and which account is open. */
const closeAccount = () => {
  clearAccountData()
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  // If the user has just selected another account, don't open it.
  persistent.isEnteringAccount = 'OFF'
  session.chosenAccount = ''
}

/** Leaves the account, but keeps the user signed in, and opens the list of accounts. */
export const leaveAccount = (): void => {
  // Record this first, because the phone may close the app before the account's data is deleted.
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = accountListScreen
  closeAccount()
  replaceAppWithScreen(accountListScreen, redirectDelayMs)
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
  persistent.startScreen = userListScreen
  closeAccount()
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
  if (opensNextScreen) replaceAppWithScreen(userListScreen, 500)
}

// The names after `as` are those in the platform's documentation.
export { leaveAccount as Logout_compte, logOutUser as Logout_user }
