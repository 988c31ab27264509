// Handles the new tokens that the servers send when data has changed: discards the app's outdated data, tells the user what
// has changed, and opens the screen where they can continue.
import { forgetCurrentAccount, logOutUser } from '../account/signInState'
import { localized } from '../langjs'
import { isAnotherScreenOpening, replaceAppWithScreen } from '../navigation'
import { guestMode, installState } from '../storage/keys'
import { clearAllGuestData } from '../storage/resets'
import { persistent } from '../storage/stores'
import { showMessageUntilNextScreen } from '../ui/popup'
import type { ScreenName } from '../wire/screenNames'
import { invalidateAppWideToken } from './changeTokens'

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

/** Shows a popup that says what has changed, and replaces the whole app with the next screen three seconds later. */
const announceChangeAndOpen = (change: keyof typeof messages.fr, nextScreen: ScreenName) => {
  // The shell and the screen inside it may both notice the change, but only one of them has to announce it.
  if (isAnotherScreenOpening()) return
  showMessageUntilNextScreen('settingsChange', localized(messages)[change])
  replaceAppWithScreen(nextScreen, 3000)
}

/** Repeats the installation, because data that all users share has changed, for example the app's configuration. */
export const restartOutdatedInstallation = (): void => {
  invalidateAppWideToken()
  // If the country requires the user's location, the installation asks for it again.
  persistent.position = ''
  // Let the app start at its first screen, and not where the user left off.
  persistent.installScreen = ''
  persistent.startScreen = ''
  // After the installation, the user has to select their account again.
  persistent.accountAccess = ''
  persistent.installState = installState.outdated
  if (persistent.guestMode === guestMode.on) clearAllGuestData()
  announceChangeAndOpen('general', 'index')
}

/** Signs the user out, because their data has changed. They have to sign in again. */
export const logOutChangedUser = (): void => {
  announceChangeAndOpen('user', 'index')
  logOutUser({ opensNextScreen: false })
}

const leaveChangedAccount = (change: 'account' | 'link') => {
  forgetCurrentAccount()
  announceChangeAndOpen(change, 'Compte_UserLogin')
}

export const handleAccountChange = (): void => leaveChangedAccount('account')
/** The user's access to the account has changed. */
export const handleAccessChange = (): void => leaveChangedAccount('link')

// The names after `as` are those in the platform's documentation.
export {
  handleAccessChange as Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE,
  handleAccountChange as Function_TokenVariableCOPMTEGENERAL_ISCHANGE,
  logOutChangedUser as Function_TokenVariableUSER_ISCHANGE,
  restartOutdatedInstallation as Function_TokenVariableGENERAL_ISCHANGE,
}
