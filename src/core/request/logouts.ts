// Handles changed tokens, by which the servers report that something has changed: deletes the outdated data, and opens
// the screen where the user can continue. Also contains the functions that log the user out.
import { localized } from '../langjs'
import { findContentFrame, isAnotherScreenOpening, replaceAppWithScreen } from '../navigation'
import { mainWindow } from '../shell'
import { guestMode, installState, outdatedToken } from '../storage/keys'
import { vide_Storage_Temp2 as clearAccountData, clearAllGuestData } from '../storage/resets'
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

/** Forgets which account the user has entered, and what they may do there. The user stays signed in. */
const forgetEnteredAccount = () => {
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  persistent.isEnteringAccount = 'OFF'
  session.chosenAccount = ''
}

interface LogoutOptions {
  /** False if the caller opens the next screen itself. */
  opensNextScreen?: boolean
}

/** Leaves the account, but keeps the user signed in, and opens the list of accounts. */
const leaveAccount = ({ opensNextScreen = true }: LogoutOptions = {}): void => {
  // Stored first, because the phone may end the app before the rest is cleared.
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = 'Compte_UserLogin'
  // Deletes what belongs to the account, such as its cart, and then which account it was.
  clearAccountData()
  forgetEnteredAccount()
  if (opensNextScreen) replaceAppWithScreen('Compte_UserLogin', 100)
}

/** Leaves an account that the user has just transferred to somebody else. The next screen confirms the transfer. */
export const leaveAccountWithNewOwner = (): void => {
  leaveAccount()
  // Set last, because leaving the account clears the message.
  persistent.flashMessage = 'handedOver'
}

/** Leaves the account, signs the user out, and opens the list of this phone's users. */
const logOutUser = ({ opensNextScreen = true }: LogoutOptions = {}): void => {
  // Stored first, because the phone may end the app before the rest is cleared.
  persistent.userId = ''
  persistent.startScreen = 'Compte_User'
  // Deletes what belongs to the account, such as its cart, and then which account it was.
  clearAccountData()
  forgetEnteredAccount()
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
  if (opensNextScreen) replaceAppWithScreen('Compte_User', 500)
}

// ---- Handling changed tokens ----

/** Returns the document that shows popups. The header has no room for them, so the screen below it shows them. */
const popupDocument = (placement: ScreenPlacement) => {
  const contentDocument = placement === placements.header ? findContentFrame()?.contentDocument : undefined
  const isLoaded = Boolean(contentDocument?.body)
  return contentDocument && isLoaded ? contentDocument : document
}

interface ChangeNotice {
  /** Which of the `messages` the popup shows. */
  message: keyof typeof messages.fr
  /** The screen that opens after the popup. `index` is the app's first screen. */
  nextScreen: ScreenName
}

/** Shows a popup that says what has changed. Three seconds later, opens the next screen in place of the whole app. */
const announceChange = (placement: ScreenPlacement, { message, nextScreen }: ChangeNotice) => {
  // Another frame may already be handling the same change.
  if (isAnotherScreenOpening()) return
  // The shell's header has an id of its own for this popup.
  const popupId = placement === placements.header ? 'tmp3_parent' : 'tmp3'
  showMessage(popupId, localized(messages)[message], { page: popupDocument(placement) })
  replaceAppWithScreen(nextScreen, 3000)
}

/**
 * Called when something has changed for all users, for example the app's configuration. Marks the installation as
 * outdated, and opens the app's first screen, which starts it again.
 */
const restartOutdatedInstallation = (placement: ScreenPlacement): void => {
  // The new installation replaces both tokens: the stored one, and the one that an unfinished installation has stored.
  persistent.appChangeToken = outdatedToken
  persistent.appChangeTokenPending = outdatedToken
  // The installation may ask for the position again.
  persistent.position = ''
  // Otherwise, the app would continue at one of these screens instead of starting the installation.
  persistent.installScreen = ''
  persistent.startScreen = ''
  // After the installation, the user enters the account again.
  persistent.accountAccess = ''
  persistent.installState = installState.outdated
  if (persistent.guestMode === guestMode.on) clearAllGuestData()
  announceChange(placement, { message: 'general', nextScreen: 'index' })
}

/** Called when the user's data has changed. Signs them out, so that they have to sign in again. */
const logOutChangedUser = (placement: ScreenPlacement): void => {
  announceChange(placement, { message: 'user', nextScreen: 'index' })
  logOutUser({ opensNextScreen: false })
}

/**
 * Returns the function that runs when the account has changed, or the user's access to it ('link'). The function shows
 * a message, and opens the list of accounts, where the user can enter the account again.
 */
const handlerOfAccountChange = (change: 'account' | 'link') => (placement: ScreenPlacement) => {
  // While the user transfers the account, they cause the change themselves. They can't enter the account any more.
  if (mainWindow().isTransferringAccount) return leaveAccountWithNewOwner()
  persistent.accountAccess = ''
  persistent.startScreen = 'Compte_UserLogin'
  // The popup only appears for a moment. So a later screen tells the user again what has changed.
  persistent.flashMessage = change
  announceChange(placement, { message: change, nextScreen: 'Compte_UserLogin' })
}

/** Called when the account has changed. */
export const Function_TokenVariableCOPMTEGENERAL_ISCHANGE = handlerOfAccountChange('account')
/** Called when the user's access to the account has changed. */
export const Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE = handlerOfAccountChange('link')

// The names in the platform's documents.
export {
  leaveAccount as Logout_compte,
  logOutChangedUser as Function_TokenVariableUSER_ISCHANGE,
  logOutUser as Logout_user,
  restartOutdatedInstallation as Function_TokenVariableGENERAL_ISCHANGE,
}
