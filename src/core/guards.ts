// Decide whether a screen may open. If it may not, they open another one.
import { currentScreen } from './currentScreen'
import { openScreen, openScreenIfExists, redirectDelayMs } from './navigation'
import { persistent, session } from './storage/stores'
import { isUserSignedIn } from './storage/userStorage'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

/** Returns whether the screen may open. If it may not, opens another screen. */
export type Guard = (screen: ScreenName) => boolean

/** Needed because a browser can open any screen by its address. */
export const requireSignIn: Guard = () => {
  if (isUserSignedIn()) return true
  // Clear the token, because it may belong to an account that the user has left in another window.
  session.sessionToken = ''
  openScreen('index')
  return false
}

/** If another step of the installation is the current one, opens that step. */
export const requireCurrentInstallStep: Guard = screenName => {
  const isCurrentStep = toScreenName(persistent.installScreen) === screenName
  if (isCurrentStep) return true
  const hasOpenedStep = openScreenIfExists(persistent.installScreen)
  if (!hasOpenedStep) openScreen('index')
  return false
}

/** Replaces the whole shell with a screen. When the shell opens again, it begins with the account's start screen. */
const leaveShell = (nextScreen: ScreenName) => {
  session.contentScreen = ''
  persistent.startScreen = 'Home'
  openScreen(nextScreen, { target: 'window', delayMs: redirectDelayMs })
}

/** With `rendersUntilSignIn`, the screen is visible until the sign-in screen opens. */
export const requireSectionAccess =
  (isAvailable: () => boolean | undefined, { rendersUntilSignIn = false } = {}): Guard =>
  () => {
    if (isAvailable()) return true
    // Show a reopened screen even without access. Otherwise, the shell could open it again and again.
    if (currentScreen.isReopened) return true
    // The sign-in screen sends signed-in users on to `Home`, which loads again which sections the account has.
    leaveShell('Compte_UserLogin')
    return rendersUntilSignIn
  }

/** For a section that the platform can close, such as the store. */
export const requireSectionToBeOpen =
  (isOpen: () => boolean): Guard =>
  () => {
    if (isOpen()) return true
    leaveShell('index')
    return false
  }
