// What runs before the screens where the user signs in and opens an account.
import type { Guard } from '../core/guards'
import { openScreen } from '../core/navigation'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { textOrVide } from '../core/wire/codec'
import { toScreenName } from '../core/wire/knownScreens'

/** Makes the next account open on its start screen. */
export const forgetScreensOfLastAccount = (): void => {
  session.contentScreen = ''
  session.screenBeforeShortcut = ''
}

export const requireUser: Guard = () => {
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

export const requireNoAccount: Guard = () => {
  // The servers send "vide" for the account and the role if the user has no accounts.
  if (['', 'vide<_>vide'].includes(persistent.accountAccess)) return true
  const hasOpenedAccount = toScreenName(persistent.startScreen) === 'Home'
  if (!hasOpenedAccount) {
    // The account couldn't be opened, for example because it is suspended. If it stayed stored, the app would keep trying.
    persistent.accountAccess = ''
    return true
  }
  // In a browser, the user may have opened the account in another window. They still have to sign in here.
  if (!isUserSignedIn()) return true
  openScreen('Home', { delayMs: 100 })
  return false
}
