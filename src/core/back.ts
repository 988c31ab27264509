// What happens when the user presses the phone's back key or taps the arrow in a title. This closes the open dialog. If none is
// open, it opens the parent screen, up to the account's start screen.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { currentAccountScreenNames } from './account/accountScreens'
import { currentScreen } from './currentScreen'
import { openScreen, redirectDelayMs, replaceAppWithScreen } from './navigation'
import { findContentFrame } from './shell'
import { session } from './storage/stores'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

export interface BackOptions {
  /** Returns the parent screen. Only needed if the screen's name doesn't contain its parent's name. */
  parentScreen?: () => ScreenName | undefined
  /** Called instead of opening the parent screen. Screens in the whole window have no parent. */
  onBackKey?: () => void
}

export const initBackKey = (): void => {
  if (currentScreen.window === 'whole') {
    addBackKeyListener(goBack)
    return
  }
  // Phones always send the back key to the main window, but browsers send Escape to the frame that has the focus.
  if (!Capacitor.isNativePlatform()) {
    addBackKeyListener(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
  }
  // `goBackInShell` calls this function.
  if (currentScreen.window === 'framed') Object.assign(window, { fonction_onBackKeyDown: goBack })
}

/** Replaces the phone's default behaviour. In browsers, Escape is the back key. */
const addBackKeyListener = (onBackKey: () => void) => {
  if (Capacitor.isNativePlatform()) {
    void App.addListener('backButton', onBackKey)
    return
  }
  window.addEventListener('keydown', event => {
    if (event.key === 'Escape') onBackKey()
  })
}

/** Goes back in the shell's content frame. If there is none, for example before the user signs in, opens the quick menu. */
export const goBackInShell = (): void => {
  const frame = findContentFrame()
  const content = frame?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (!content) replaceAppWithScreen('PageEvents_backbutton', redirectDelayMs)
  // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
  else if (!frame?.contentDocument) openShell()
  else content.fonction_onBackKeyDown?.()
}

export const goBack = (): void => {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1)
  if (dialog) dismissDialog(dialog)
  else if (currentScreen.onBackKey) currentScreen.onBackKey()
  else if (currentScreen.window === 'framed') openParentScreen()
}

/** Called when the user goes back. Dialogs that have to stay open cancel the `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement): void => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}

export const openParentScreen = (): void => {
  const { name, parentScreen } = currentScreen
  if (name !== startScreen()) openScreen(parentScreen?.() ?? parentOf(name), { target: 'content' })
}

// ---- Parent screens ----

const startScreen = () => currentAccountScreenNames().startScreen

const parentOf = (name: ScreenName): ScreenName => {
  // The page of an item and the screens that edit it only differ in their ending.
  const itemPage = toScreenName(name.replace(/(addFoto|myarticle_Edit(Txt|Foto))$/, 'myarticle_afiche'))
  if (itemPage && itemPage !== name) return itemPage
  const parent = otherParents[name] ?? parentByName(name)
  // `HomeAplication` is the shell around all these screens, so nobody can go back to it.
  return parent && parent !== 'HomeAplication' ? parent : startScreen()
}

const staffList = 'Gistion_page_G2_Supervisors'

/** The parents of screens that aren't named after their parent. */
const otherParents: Partial<Record<ScreenName, ScreenName>> = {
  'HomeAplication_laboratoire_dentaire_p-Supervisors': staffList,
  'HomeAplication_p-Supervisors': staffList,
  Gistion_page_G2_Relocate: staffList,
  'HomeAplication_p4-DerirIriverivArticle_add': 'HomeAplication_plus',
  'HomeAplication_p7-JobeStageArticle_add': 'HomeAplication_plus',
}

/** Shortens the name part by part until it is a screen's: the parent of `HomeAplication_p2_Panier` is `HomeAplication_p2`. */
const parentByName = (name: string): ScreenName | undefined => {
  const lastPart = /[-_]?[^-_]*$/
  const nameWithoutLastPart = name.replace(lastPart, '')
  if (!nameWithoutLastPart) return undefined
  return toScreenName(nameWithoutLastPart) ?? parentByName(nameWithoutLastPart)
}

// ---- Screens that fill the window ----

const ignoreBackKey = (): void => {}

/** Reopens the screen that the shell last showed: after the camera or the scanner, the one from which the user came. */
export const openShell = (delayMs?: number): void => openScreen('HomeAplication', { target: 'window', delayMs })

/** For a screen that can't open or load. If the shell has already reopened it, the shell shows its start screen instead. */
export const reopenShell = (): void => {
  if (currentScreen.isReopened) session.contentScreen = ''
  openShell()
}

// The names after `as` are those in the platform's documentation.
export { goBackInShell as onBackKeyDown, ignoreBackKey as onBackKeyDown2, openShell as onBackKeyDown3 }
