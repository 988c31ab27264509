// Handles changed tokens, by which the servers report that something has changed: clears the data that the token stands
// for, and opens the screen that sets it up again. The log-outs do the same at the user's request.
import { localized } from '../langjs'
import { contentFrame, isLeaving, redirectApp } from '../navigation'
import { shell } from '../shell'
import { guestMode, installState, outdatedToken } from '../storage/keys'
import { resetGuestPhone, vide_Storage_Temp2 } from '../storage/resets'
import { persistent, session } from '../storage/stores'
import { showMessage } from '../ui/popup'
import type { ScreenName } from '../wire/screenNames'

/** Where a screen runs: "n" the whole window, "y" the shell's content, "z" its header. */
export type ScreenPlacement = 'n' | 'y' | 'z'
/** With "c", the caller opens the next screen itself. "a", "b" and "bb" mean the whole window, like "n". */
type LogoutMode = ScreenPlacement | 'a' | 'b' | 'bb' | 'c'

const checks = {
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

/** Shows a popup that says what has changed. Three seconds later, opens the screen that handles the change. */
const announceChange = (mode: ScreenPlacement, change: keyof typeof checks.fr, nextScreen: ScreenName) => {
  // Another frame may already be handling the same change.
  if (isLeaving()) return
  const isInHeader = mode === 'z'
  // The header has no room for a popup, so the shell's content shows it, unless that is still loading.
  const content = isInHeader ? contentFrame()?.contentDocument : undefined
  const page = content?.body ? content : document
  showMessage(isInHeader ? 'tmp3_parent' : 'tmp3', localized(checks)[change], { page })
  redirectApp(nextScreen, 3000)
}

const leaveAccount = () => {
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  persistent.isEnteringAccount = 'OFF'
  session.chosenAccount = ''
}

// The phone may end the app in the middle of a log-out, so each one begins by storing what the user asked for.

/** Signs the user out of the account, but not of the phone, and opens the list of accounts. */
export const Logout_compte = (mode: LogoutMode) => {
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = 'Compte_UserLogin'
  vide_Storage_Temp2()
  leaveAccount()
  if (mode !== 'c') redirectApp('Compte_UserLogin', 100)
}

/** Leaves an account that the user has just transferred to somebody else. */
export const leaveAfterOwnerChange = () => {
  Logout_compte('b')
  persistent.flashMessage = 'handedOver'
}

/** Signs the user out of the account and of the phone, and opens the list of users. */
export const Logout_user = (mode: LogoutMode) => {
  persistent.userId = ''
  persistent.startScreen = 'Compte_User'
  vide_Storage_Temp2()
  leaveAccount()
  persistent.userChangeToken = ''
  session.sessionToken = ''
  persistent.userPicture = ''
  persistent.userName = ''
  persistent.signInTime = ''
  if (mode !== 'c') redirectApp('Compte_User', 500)
}

export const Function_TokenVariableGENERAL_ISCHANGE = (mode: ScreenPlacement) => {
  persistent.appChangeToken = outdatedToken
  persistent.appChangeTokenPending = outdatedToken
  persistent.position = ''
  persistent.installScreen = ''
  persistent.startScreen = ''
  persistent.accountAccess = ''
  persistent.installState = installState.outdated
  if (persistent.guestMode === guestMode.on) resetGuestPhone()
  announceChange(mode, 'general', 'index')
}

export const Function_TokenVariableUSER_ISCHANGE = (mode: ScreenPlacement) => {
  announceChange(mode, 'user', 'index')
  Logout_user('c')
}

/** Returns the function that handles a change of the account, or of the user's access to it. */
const accountChanged = (change: 'account' | 'link') => (mode: ScreenPlacement) => {
  if (shell().isTransferringAccount) return leaveAfterOwnerChange()
  persistent.accountAccess = ''
  persistent.startScreen = 'Compte_UserLogin'
  persistent.flashMessage = change
  announceChange(mode, change, 'Compte_UserLogin')
}

export const Function_TokenVariableCOPMTEGENERAL_ISCHANGE = accountChanged('account')
export const Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE = accountChanged('link')
