// Goes back when the user presses the phone's back key or taps the arrow in a title. This closes the open dialog or
// panel. If nothing is open, it opens the parent screen, up to the account's start screen.
import { findContentFrame } from './frames'
import { openScreen, replaceAppWithScreen } from './navigation'
import { parentOf, startScreen } from './parentScreens'
import { mainWindow } from './shell'
import { forgetShortcutIfMovedOn, restoreScreenBeforeShortcut } from './shortcuts'
import { session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'

export interface BackOptions {
  /** Returns a function that closes the open panel, or undefined if no panel is open. Dialogs don't need this. */
  getCloseAction?: () => (() => void) | undefined
  /** Returns the parent screen. Only needed if the screen's name doesn't contain its parent's name. */
  parentScreen?: () => ScreenName | undefined
}

/** Whether the user came to the current screen by going back. */
export const isReturning = mainWindow().isReturning

let currentScreen: BackOptions & { name: ScreenName }

/** Called when the user goes back. Dialogs that have to stay open cancel the `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement): void => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}

/** Returns the function that closes the topmost dialog or the open panel, or undefined if nothing is open. */
export const getCloseDialogOrPanelAction = (): (() => void) | undefined => {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1)
  return dialog ? () => dismissDialog(dialog) : currentScreen.getCloseAction?.()
}

/** Returns false if nothing was open. */
export const closeTopmostDialogOrPanel = (): boolean => {
  const close = getCloseDialogOrPanelAction()
  close?.()
  return close !== undefined
}

/** Leaves the current screen, even if a dialog or panel is open. */
export const leaveScreen = (): void => {
  const { name, parentScreen } = currentScreen
  if (name === startScreen()) return
  // Makes the shell restore the scroll position.
  mainWindow().isReturning = true
  const nextScreen = restoreScreenBeforeShortcut(name) ?? parentScreen?.() ?? parentOf(name)
  openScreen(nextScreen, { target: 'content' })
}

/** Closes the topmost dialog or the open panel. If nothing is open, leaves the screen. */
export const goBack = (): void => {
  const hasClosedPart = closeTopmostDialogOrPanel()
  if (!hasClosedPart) leaveScreen()
}

export const initBackNavigation = (name: ScreenName, definition: BackOptions & { window: string }): void => {
  currentScreen = { ...definition, name }
  if (definition.window !== 'framed') return
  // The shell calls this function when the user presses the phone's back key.
  Object.assign(window, { fonction_onBackKeyDown: goBack })
  forgetShortcutIfMovedOn(name)
}

// ---- The phone's back key on screens that fill the window ----

/**
 * Goes back in the shell's content frame. If there is none, for example before the user signs in, opens the quick menu.
 */
export const goBackInShell = (): void => {
  const content = findContentFrame()?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (session.contentScreen && content) content.fonction_onBackKeyDown?.()
  else replaceAppWithScreen('PageEvents_backbutton', 500)
}

export const ignoreBackKey = (): void => {}

export const openShell = (delayMs?: number): void => openScreen('HomeAplication', { target: 'window', delayMs })

// The names after `as` are those in the platform's documentation.
export { goBackInShell as onBackKeyDown, ignoreBackKey as onBackKeyDown2, openShell as onBackKeyDown3 }
