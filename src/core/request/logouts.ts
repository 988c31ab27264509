// Handles changed tokens, by which the servers report that data has changed: deletes the app's outdated data, and opens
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

/** The ids of the popup's elements. The shell's header has one of its own. */
const popupIds = { header: 'tmp3_parent', otherScreens: 'tmp3' } as const

/** Shows a popup that says what has changed. Three seconds later, opens the next screen in place of the whole app. */
const announceChange = (placement: ScreenPlacement, { message, nextScreen }: ChangeNotice) => {
  // The header and the screen below it both notice the change. Only the first one announces it.
  if (isAnotherScreenOpening()) return
  const popupId = placement === placements.header ? popupIds.header : popupIds.otherScreens
  showMessage(popupId, localized(messages)[message], { documentToCover: popupDocument(placement) })
  replaceAppWithScreen(nextScreen, 3000)
}

/** Resets what is stored of the installation, so that the app's first screen starts it again. */
const resetInstallation = () => {
  // The new installation replaces the change token, and the pending one that an unfinished installation has stored.
  persistent.appChangeToken = outdatedToken
  persistent.appChangeTokenPending = outdatedToken
  // Without a stored position, the installation asks the user for it if the country requires one.
  persistent.position = ''
  // Otherwise, the app would continue at one of these screens.
  persistent.installScreen = ''
  persistent.startScreen = ''
  // After the installation, the user has to enter their account again.
  persistent.accountAccess = ''
  persistent.installState = installState.outdated
}

/** Called when data that all users share has changed, for example the app's configuration. Repeats the installation. */
const restartOutdatedInstallation = (placement: ScreenPlacement): void => {
  resetInstallation()
  if (persistent.guestMode === guestMode.on) clearAllGuestData()
  announceChange(placement, { message: 'general', nextScreen: 'index' })
}

/** Called when the user's data has changed. Signs them out, so that they have to sign in again. */
const logOutChangedUser = (placement: ScreenPlacement): void => {
  announceChange(placement, { message: 'user', nextScreen: 'index' })
  logOutUser({ opensNextScreen: false })
}

/**
 * Called when the account has changed, or the user's access to it ('link'). Shows a message, and opens the list of
 * accounts, where the user can enter the account again.
 */
const leaveChangedAccount = (change: 'account' | 'link', placement: ScreenPlacement) => {
  // While the user transfers the account, they cause the change themselves. They can't enter the account any more.
  if (mainWindow().isTransferringAccount) return leaveAccountWithNewOwner()
  persistent.accountAccess = ''
  persistent.startScreen = 'Compte_UserLogin'
  // The popup only appears for a moment. So a later screen tells the user again what has changed.
  persistent.flashMessage = change
  announceChange(placement, { message: change, nextScreen: 'Compte_UserLogin' })
}

/** Called when the account has changed. */
export const Function_TokenVariableCOPMTEGENERAL_ISCHANGE = (placement: ScreenPlacement): void =>
  leaveChangedAccount('account', placement)
/** Called when the user's access to the account has changed. */
export const Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE = (placement: ScreenPlacement): void =>
  leaveChangedAccount('link', placement)

// The names in the platform's documents.
export {
  leaveAccount as Logout_compte,
  logOutChangedUser as Function_TokenVariableUSER_ISCHANGE,
  logOutUser as Logout_user,
  restartOutdatedInstallation as Function_TokenVariableGENERAL_ISCHANGE,
}
