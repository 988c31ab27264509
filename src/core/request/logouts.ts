// The server tells that something changed by tokens. Each change drops what the token guards and leads to where it is
// set up again. The log-outs do the same at the person's own wish.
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
/** The log-outs know more words for the whole window, and "c": the caller moves on by itself. */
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

/** Tells that settings changed, then moves on. The header has no room: its popup shows in the shell's content. */
const moveOn = (mode: ScreenPlacement, what: keyof typeof checks.fr, screen: ScreenName) => {
  // Another frame may have been told the same meanwhile.
  if (isLeaving()) return
  const inHeader = mode === 'z'
  const content = inHeader ? contentFrame()?.contentDocument : undefined
  // A screen that is only arriving has no room yet either.
  showMessage(inHeader ? 'tmp3_parent' : 'tmp3', localized(checks)[what], {
    page: content?.body ? content : document,
  })
  redirectApp(screen, 3000)
}

const leaveAccount = () => {
  persistent.accountAccess = ''
  persistent.accountChangeToken = ''
  persistent.linkChangeToken = ''
  persistent.accountSummary = ''
  persistent.isEnteringAccount = 'OFF'
  session.chosenAccount = ''
}

// The phone may end the app between any two of these: what the person wishes stands first.

/** Leaves the general account; the device user stays signed in. */
export const Logout_compte = (mode: LogoutMode) => {
  persistent.hasLeftAccount = 'ON'
  persistent.startScreen = 'Compte_UserLogin'
  vide_Storage_Temp2()
  leaveAccount()
  if (mode !== 'c') redirectApp('Compte_UserLogin', 100)
}

/** Leaves an account that belongs to somebody else from now on, at the person's own wish. */
export const leaveAfterOwnerChange = () => {
  Logout_compte('b')
  persistent.flashMessage = 'handedOver'
}

/** Signs the device user out. */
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
  moveOn(mode, 'general', 'index')
}

export const Function_TokenVariableUSER_ISCHANGE = (mode: ScreenPlacement) => {
  moveOn(mode, 'user', 'index')
  Logout_user('c')
}

const accountChanged = (what: 'account' | 'link') => (mode: ScreenPlacement) => {
  if (shell().isHandingOver) return leaveAfterOwnerChange()
  persistent.accountAccess = ''
  persistent.startScreen = 'Compte_UserLogin'
  persistent.flashMessage = what
  moveOn(mode, what, 'Compte_UserLogin')
}

export const Function_TokenVariableCOPMTEGENERAL_ISCHANGE = accountChanged('account')
export const Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE = accountChanged('link')
