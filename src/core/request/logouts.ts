// Leaves the account, or signs the user out. Also handles the new tokens that the servers send when data has changed:
// deletes the app's outdated data, and opens the screen where the user can continue.
import { localized } from '../langjs'
import { findContentFrame, isAnotherScreenOpening, redirectDelayMs, replaceAppWithScreen } from '../navigation'
import { mainWindow } from '../shell'
import { guestMode, installState, outdatedToken, type PersistentKey } from '../storage/keys'
import { clearAccountData, clearAllGuestData } from '../storage/resets'
import { persistent, session } from '../storage/stores'
import { showMessage } from '../ui/popup'
import type { ScreenName } from '../wire/screenNames'
import { placements, type ScreenPlacement } from './screenContext'

const messages = {
  fr: {
    general: 'Vérification des modifications générales',
    user: 'Vérification des modifications de l’utilisateur',
    account: 'Vérification des modifications du compte',
    link: 'Vérification de votre accès au compte',
  },
  ar: {
    general: 'جارٍ التحقق من التعديلات العامة',
    user: 'جارٍ التحقق من تعديلات المستخدم',
    account: 'جارٍ التحقق من تعديلات الحساب',
    link: 'جارٍ التحقق من صلاحياتك في الحساب',
  },
  en: {
    general: 'Check for general modifications',
    user: 'Check for user modifications',
    account: 'Checked for public account modifications',
    link: 'Checked for modifications to the public account of the current user',
  },
}

// ---- Logging out ----

const accountListScreen = 'Compte_UserLogin'
const userListScreen = 'Compte_User'

/** The delay between signing the user out and opening the list of users. */
const signOutDelayMs = 500

/**
 * Deletes what is stored about the open account, such as its cart. The user stays signed in, because they can have
 * several accounts.
 */
const forgetAccount = () => {
  clearAccountData()
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  // If the user has just selected another account, don't open it.
  persistent.isEnteringAccount = 'OFF'
  session.chosenAccount = ''
}

/** Deletes what is stored about the user who was signed in. */
const forgetUser = () => {
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
}

interface NextScreenOptions {
  /** False if the caller opens the next screen itself. */
  opensNextScreen?: boolean
}

/** Leaves the account, but keeps the user signed in, and opens the list of accounts. */
export const leaveAccount = ({ opensNextScreen = true }: NextScreenOptions = {}): void => {
  // Record this first, because the phone may close the app before the account's data is deleted.
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = accountListScreen
  forgetAccount()
  if (opensNextScreen) replaceAppWithScreen(accountListScreen, redirectDelayMs)
}

/** Leaves an account that the user has just transferred to somebody else. The next screen confirms the transfer. */
export const leaveAccountWithNewOwner = (): void => {
  leaveAccount()
  // Store this message last, because leaving the account deletes earlier messages.
  persistent.flashMessage = 'handedOver'
}

/** Leaves the account, signs the user out, and opens the list of this phone's users. */
export const logOutUser = ({ opensNextScreen = true }: NextScreenOptions = {}): void => {
  // Record first that nobody is signed in, because the phone may close the app before the user's data is deleted.
  persistent.userId = ''
  persistent.startScreen = userListScreen
  forgetAccount()
  forgetUser()
  if (opensNextScreen) replaceAppWithScreen(userListScreen, signOutDelayMs)
}

// ---- Handling changed tokens ----

/** Shows a popup with this text on the current screen. */
const showPopup = (placement: ScreenPlacement, text: string) => {
  // Both ids give the popup the title "Change in settings".
  const popupId = 'tmp3'
  const popupIdFromHeader = 'tmp3_parent'
  if (placement !== placements.header) return showMessage(popupId, text)
  // The shell's header is too small for a popup, so cover the screen below it, unless that screen is still loading.
  const screenBelow = findContentFrame()?.contentDocument
  const documentToCover = screenBelow?.body ? screenBelow : document
  showMessage(popupIdFromHeader, text, { documentToCover })
}

interface ChangeNotice {
  /** Which of the `messages` the popup shows. */
  message: keyof typeof messages.fr
  /** The screen that opens after the popup. `index` is the app's first screen. */
  nextScreen: ScreenName
}

/** Shows a popup that says what has changed, and replaces the whole app with the next screen three seconds later. */
const announceChange = (placement: ScreenPlacement, { message, nextScreen }: ChangeNotice) => {
  // The shell's header and the screen below it may both notice the change, but only one of them has to announce it.
  if (isAnotherScreenOpening()) return
  showPopup(placement, localized(messages)[message])
  replaceAppWithScreen(nextScreen, 3000)
}

/** The values in `persistent` that make the app repeat the installation. */
const outdatedInstallation = {
  // Invalidate both tokens: the permanent one, and the one from an unfinished installation.
  appChangeToken: outdatedToken,
  appChangeTokenPending: outdatedToken,
  // If the country requires the user's location, the installation asks for it again.
  position: '',
  // Cleared, so that the app starts at its first screen, and not where the user left off.
  installScreen: '',
  startScreen: '',
  // After the installation, the user has to select their account again.
  accountAccess: '',
  installState: installState.outdated,
} satisfies Partial<Record<PersistentKey, string>>

/** Repeats the installation, because data that all users share has changed, for example the app's configuration. */
const restartOutdatedInstallation = (placement: ScreenPlacement): void => {
  Object.assign(persistent, outdatedInstallation)
  if (persistent.guestMode === guestMode.on) clearAllGuestData()
  announceChange(placement, { message: 'general', nextScreen: 'index' })
}

/** Signs the user out, because their data has changed. They have to sign in again. */
const logOutChangedUser = (placement: ScreenPlacement): void => {
  announceChange(placement, { message: 'user', nextScreen: 'index' })
  // `announceChange` already opens the next screen.
  logOutUser({ opensNextScreen: false })
}

/** What has changed: the account itself, or its link to the current user, such as their rights in the account. */
type AccountChange = 'account' | 'link'

/** Leaves the account, because the account or the user's access to it has changed. Then opens the list of accounts. */
const leaveChangedAccount = (placement: ScreenPlacement, change: AccountChange) => {
  persistent.accountAccess = ''
  persistent.startScreen = accountListScreen
  // The popup only appears for a moment, so the next screen tells the user, too.
  persistent.flashMessage = change
  announceChange(placement, { message: change, nextScreen: accountListScreen })
}

/** Called when the account or the user's access to it has changed. Leaves the account. */
const handleAccountChange = (placement: ScreenPlacement, change: AccountChange) => {
  // If the user is transferring the account to a new owner, they caused the change, and can't enter the account again.
  if (mainWindow().isTransferringAccount) leaveAccountWithNewOwner()
  else leaveChangedAccount(placement, change)
}

/** Called when the servers report that the account's data has changed. */
export const Function_TokenVariableCOPMTEGENERAL_ISCHANGE = (placement: ScreenPlacement): void =>
  handleAccountChange(placement, 'account')
/** Called when the servers report that the user's access to the account has changed. */
export const Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE = (placement: ScreenPlacement): void =>
  handleAccountChange(placement, 'link')

// The names after `as` are those in the platform's documentation.
export {
  leaveAccount as Logout_compte,
  logOutChangedUser as Function_TokenVariableUSER_ISCHANGE,
  logOutUser as Logout_user,
  restartOutdatedInstallation as Function_TokenVariableGENERAL_ISCHANGE,
}
