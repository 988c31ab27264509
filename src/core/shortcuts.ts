// A shortcut opens a screen such as the settings or the cart from any other screen. Going back then returns to that
// other screen instead of the parent. This stays valid on the pages below the opened screen, and ends when the user
// returns or moves on to another part of the app. The guide, for example, is a page of the settings:
//
//   The user opens                                   Going back leads to
//   the store, the settings                          the store
//   the store, the settings, one of their pages      the settings, then the store
//   the store, the guide, the settings               the store
//   a page of the settings, the guide, the settings  the start screen
import { type OpenOptions, openScreen } from './navigation'
import { isPartOf, parentOf, startScreen } from './parentScreens'
import { mainWindow } from './shell'
import { session } from './storage/stores'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

const hasMovedOnFromShortcut = (currentName: ScreenName) => {
  // Shortcuts never open the start screen.
  if (currentName === startScreen()) return true
  const shortcutScreen = toScreenName(session.shortcutScreen)
  return shortcutScreen !== undefined && !isPartOf(currentName, shortcutScreen)
}

/**
 * Makes going back from the screen `name` return to the current screen, with its current parameters. So call this before
 * setting the parameters for the next screen.
 */
export const rememberScreenBeforeShortcut = (name: ScreenName): void => {
  const currentName = toScreenName(session.contentScreen)
  // Going back leads to the parent anyway. From there, an earlier shortcut stays valid.
  if (!currentName || currentName === parentOf(name)) return
  if (isPartOf(currentName, name)) {
    // If a shortcut led to the guide, for example, the settings now lead back to the screen before the guide.
    if (hasMovedOnFromShortcut(name)) session.shortcutScreen = name
    return
  }
  session.shortcutScreen = name
  // While the screen of a notification is still opening, `session.screenParams` already belongs to that screen.
  const hasNotificationParams = session.screenParams === mainWindow().notificationParams
  if (hasNotificationParams && session.screenBeforeShortcut === currentName) return
  session.screenBeforeShortcut = currentName
  session.paramsBeforeShortcut = session.screenParams
}

export const openScreenThatReturnsHere = (name: ScreenName, options?: OpenOptions): void => {
  rememberScreenBeforeShortcut(name)
  openScreen(name, options)
}

const forgetShortcut = () => {
  session.screenBeforeShortcut = ''
  session.shortcutScreen = ''
}

/** Called when a screen opens. */
export const forgetShortcutIfMovedOn = (currentName: ScreenName): void => {
  // If the user is already where the shortcut returns to, going back has to lead further.
  const hasReturned = session.screenBeforeShortcut === currentName
  if (hasReturned || hasMovedOnFromShortcut(currentName)) forgetShortcut()
}

/** If a shortcut opened the current screen, returns the previous screen, and restores its parameters. */
export const restoreScreenBeforeShortcut = (currentName: ScreenName): ScreenName | undefined => {
  const { shortcutScreen } = session
  const previousScreen = toScreenName(session.screenBeforeShortcut)
  // Older versions of the app stored neither `shortcutScreen` nor the parameters.
  const isOnShortcutScreen = shortcutScreen === currentName || shortcutScreen === ''
  if (!isOnShortcutScreen || !previousScreen) return undefined
  // If the user opened the guide from a page of the settings, and then the settings, don't return to that page.
  if (isPartOf(previousScreen, currentName)) return undefined
  // With its earlier parameters, the previous screen shows the same item again.
  if (shortcutScreen) session.screenParams = session.paramsBeforeShortcut
  // The shortcut is only forgotten when the previous screen opens, so that a double tap doesn't lead elsewhere.
  return previousScreen
}
