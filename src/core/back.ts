// What happens when the user presses the phone's back key or taps the arrow in a title. This closes the open dialog or panel.
// If nothing is open, it opens the parent screen, up to the account's start screen, or the screen before a shortcut. But if the
// next screen is still loading, the user stays where they are.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { currentAccountScreenNames } from './account/accountScreens'
import { type OpenOptions, openScreen, openScreenIfExists, replaceAppWithScreen } from './navigation'
import { readScreenParams } from './screenParams'
import { displayedScreen, findContentFrame, isOpenedScreenLoading } from './shell'
import { session } from './storage/stores'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

export interface BackOptions {
  /** Returns a function that closes the open panel, or undefined if no panel is open. Dialogs don't need this. */
  getCloseAction?: () => (() => void) | undefined
  /** Returns the parent screen. Only needed if the screen's name doesn't contain its parent's name. */
  parentScreen?: () => ScreenName | undefined
  /** Only for screens in the whole window. Called when the user presses the back key while nothing is open. */
  onBackKey?: () => void
}

// ---- The phone's back key ----

let currentScreen: BackOptions & { name: ScreenName }

export const initBackNavigation = (name: ScreenName, definition: BackOptions & { window: string }): void => {
  currentScreen = { ...definition, name }
  if (definition.window === 'whole') {
    addBackKeyListener(() => {
      const close = getCloseDialogOrPanelAction()
      if (close) close()
      else definition.onBackKey?.()
    })
    return
  }
  // Phones always send the back key to the main window, but browsers send Escape to the frame that has the focus.
  if (!Capacitor.isNativePlatform()) {
    addBackKeyListener(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
  }
  if (definition.window !== 'framed') return
  // `goBackInShell` calls this function.
  Object.assign(window, { fonction_onBackKeyDown: goBack })
  // If another screen is already replacing this one, the shortcuts belong to that one.
  if (!document.isLeaving) forgetFinishedShortcuts(name)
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
  if (!frame || !session.contentScreen) {
    replaceAppWithScreen('PageEvents_backbutton', 500)
  } else if (frame.contentDocument) {
    const content = frame.contentWindow as Window & { fonction_onBackKeyDown?: () => void }
    content.fonction_onBackKeyDown?.()
  } else {
    // The next screen couldn't be loaded, so the frame shows an error page of the browser.
    returnToDisplayedScreen()
  }
}

// ---- Going back on a screen in the shell ----

/** Closes the topmost dialog or the open panel. If nothing is open, leaves the screen. */
export const goBack = (): void => {
  const close = getCloseDialogOrPanelAction()
  if (close) close()
  else leaveScreen()
}

export const getCloseDialogOrPanelAction = (): (() => void) | undefined => {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1)
  return dialog ? () => dismissDialog(dialog) : currentScreen.getCloseAction?.()
}

/** Called when the user goes back. Dialogs that have to stay open cancel the `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement): void => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}

/** Leaves the current screen, even if a dialog or panel is open. */
export const leaveScreen = (): void => {
  const { name, parentScreen } = currentScreen
  if (isOpenedScreenLoading()) {
    returnToDisplayedScreen()
    return
  }
  if (name === startScreen()) return
  // The shortcut is only forgotten when the other screen opens, so that a double tap or a reload doesn't lead elsewhere.
  const shortcut = readShortcuts().at(-1)
  if (shortcut?.opened.screen === name) returnTo(shortcut.returnsTo.screen, { params: shortcut.returnsTo.params })
  else returnTo(parentScreen?.() ?? parentOf(name))
}

const returnTo = (screen: string, options?: OpenOptions) =>
  openScreenIfExists(screen, { ...options, target: 'content', isReturning: true })

const returnToDisplayedScreen = () => {
  const { contentScreen, screenParams, shortcuts } = displayedScreen()
  returnTo(contentScreen, { params: screenParams, sessionValues: { shortcuts } })
}

// ---- Shortcuts ----

// A shortcut opens a screen from anywhere, such as the settings, or the ad that a notification is about. Going back then
// returns to where the user was, instead of the parent screen. This stays valid on the pages below the opened screen, and
// ends when the user returns or moves on to another part of the app. The guide, for example, is a page of the settings:
//
//   The user opens                                   Going back leads to
//   the store, the settings                          the store
//   the store, the settings, one of their pages      the settings, then the store
//   the store, the settings, a notification’s ad     the settings, then the store
//   the store, the guide, the settings               the store
//   the store, ad A, ad B, ad A                      ad B, then the store
//   a page of the settings, the guide, the settings  the start screen

/** The parameters say which item the screen shows. */
type Place = { screen: ScreenName; params: string }
type Shortcut = { opened: Place; returnsTo: Place }

/** The shortcuts on the way to the displayed screen, in the order in which the user took them. */
const readShortcuts = (stored = session.shortcuts): Shortcut[] => JSON.parse(stored || '[]')

/** Makes going back from the opened screen return to the current one, with its current parameters. */
export const openScreenThatReturnsHere = (screen: ScreenName, options: OpenOptions = {}): void => {
  const opened = { screen, params: options.params ?? '' }
  const isOpenedOrBelow = (place: Place) => (opened.params ? isSameItem(place, opened) : isPartOf(place.screen, screen))
  const current = displayedScreen()
  const displayed = { screen: current.contentScreen as ScreenName, params: current.screenParams }
  const earlier = readShortcuts(current.shortcuts)
  // The way to the opened screen: where each shortcut began, where it led, and the displayed screen.
  const visited = [...earlier.flatMap(shortcut => [shortcut.returnsTo, shortcut.opened]), displayed]
  // Going back mustn't lead to the same screen twice, so the way back leaves out earlier visits to it and its pages.
  const wayBack = [...visited.filter(place => !isOpenedOrBelow(place)), opened]
  // Each screen that a shortcut opened returns to the place before it. `indexOf` finds the same object, not an equal one.
  const shortcuts = [...earlier.map(shortcut => shortcut.opened), opened]
    .filter(place => wayBack.indexOf(place) > 0)
    .map(place => ({ opened: place, returnsTo: wayBack[wayBack.indexOf(place) - 1] }))
  openScreen(screen, { ...options, sessionValues: { ...options.sessionValues, shortcuts: JSON.stringify(shortcuts) } })
}

/** For a screen that can't show its item. Going back from the opened screen leads to the same place as from this one. */
export const openScreenInstead = (screen: ScreenName, options: OpenOptions): void => {
  const shortcuts = readShortcuts()
  const last = shortcuts.at(-1)
  const isShortcut = last?.opened.screen === currentScreen.name
  // Without a shortcut, the user has come from `screen`, for example from its list of ads.
  const isReturning = !isShortcut || last.returnsTo.screen === screen
  if (!isReturning) last.opened = { screen, params: '' }
  else if (isShortcut) shortcuts.pop()
  openScreen(screen, { ...options, isReturning, sessionValues: { shortcuts: JSON.stringify(shortcuts) } })
}

const isSameItem = (a: Place, b: Place) =>
  a.screen === b.screen && readScreenParams(a.params)[0] === readScreenParams(b.params)[0]

/** Forgets a shortcut when the user has returned to where it began, or moved on to another part of the app. */
const forgetFinishedShortcuts = (screen: ScreenName) => {
  const current = { screen, params: session.screenParams }
  const shortcuts = readShortcuts()
  // Older versions of the app only stored the name of the screen to which the current one returns.
  const previous = toScreenName(session.screenBeforeShortcut)
  if (previous && previous !== screen) shortcuts.push({ opened: current, returnsTo: { ...current, screen: previous } })
  session.screenBeforeShortcut = ''
  const isUnfinished = ({ opened, returnsTo }: Shortcut) =>
    isPartOf(screen, opened.screen) && !isSameItem(returnsTo, current)
  // The shortcuts before an unfinished one stay, because going back leads to their screens too.
  const lastUnfinished = shortcuts.map(isUnfinished).lastIndexOf(true)
  session.shortcuts = JSON.stringify(shortcuts.slice(0, lastUnfinished + 1))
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
  'HomeAplication_fournisseur_p1-add': 'HomeAplication_fournisseur_p1-myarticle_yne',
}

/** Shortens the name part by part until it is a screen's: the parent of `HomeAplication_p2_Panier` is `HomeAplication_p2`. */
const parentByName = (name: string): ScreenName | undefined => {
  const lastPart = /[-_]?[^-_]*$/
  const nameWithoutLastPart = name.replace(lastPart, '')
  if (!nameWithoutLastPart) return undefined
  return toScreenName(nameWithoutLastPart) ?? parentByName(nameWithoutLastPart)
}

/** Whether a screen is `ancestor` itself, or one of the pages below it. */
const isPartOf = (name: ScreenName, ancestor: ScreenName): boolean =>
  name === ancestor || (name !== startScreen() && isPartOf(parentOf(name), ancestor))

// ---- Screens that fill the window ----

export const ignoreBackKey = (): void => {}

/** Reopens the screen that the shell last showed: after the camera or the scanner, the one from which the user came. */
export const openShell = (delayMs?: number): void => openScreen('HomeAplication', { target: 'window', delayMs })

// The names after `as` are those in the platform's documentation.
export { goBackInShell as onBackKeyDown, ignoreBackKey as onBackKeyDown2, openShell as onBackKeyDown3 }
