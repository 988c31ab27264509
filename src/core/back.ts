// Going back, with the phone's back key or the arrow in a title. This closes the open dialog or panel. If nothing is
// open, it opens the parent screen, up to the account's start screen.
import { findContentFrame, type OpenOptions, openScreen, replaceAppWithScreen } from './navigation'
import { mainWindow } from './shell'
import { currentAccountScreenNames } from './startScreens'
import { session } from './storage/stores'
import { dismissDialog } from './ui/dismissDialog'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

export interface BackOptions {
  /** Returns the function that closes the open panel, or undefined if none is open. Not needed for dialogs. */
  getCloseAction?: () => (() => void) | undefined
  /** Returns the parent screen. Only needed if the screen's name doesn't contain its parent's name. */
  parentScreen?: () => ScreenName | undefined
}

/** Whether the user came to the current screen by going back. */
export const isReturning = mainWindow().isReturning

let currentScreen: BackOptions & { name: ScreenName }

const startScreen = () => currentAccountScreenNames().startScreen

// ---- The hierarchy of screens ----

const staffList = 'Gistion_page_G2_Supervisors'

/** The parents of screens whose name doesn't contain the parent's name. */
const otherParents: Partial<Record<ScreenName, ScreenName>> = {
  'HomeAplication_laboratoire_dentaire_p-Supervisors': staffList,
  'HomeAplication_p-Supervisors': staffList,
  Gistion_page_G2_Relocate: staffList,
  'HomeAplication_fournisseur_p1-add': 'HomeAplication_fournisseur_p1-myarticle_yne',
}

/**
 * Returns the parent of a screen whose name begins with its parent's name: `HomeAplication_p2_Panier` is below
 * `HomeAplication_p2`.
 */
const parentByName = (name: string): ScreenName | undefined => {
  // Without the last part of the name, and the "-" or "_" before that part.
  const shorterName = name.replace(/[-_]?[^-_]*$/, '')
  if (!shorterName) return undefined
  return toScreenName(shorterName) ?? parentByName(shorterName)
}

/**
 * Returns the page of an item, if this screen edits the item or adds photos to it. The names of the two screens only
 * differ in their ending: `…myarticle_EditTxt` belongs to `…myarticle_afiche`.
 */
const itemPageOf = (name: ScreenName) => {
  const itemPage = toScreenName(name.replace(/(addFoto|myarticle_Edit(Txt|Foto))$/, 'myarticle_afiche'))
  return itemPage === name ? undefined : itemPage
}

/**
 * Returns the screen that usually opens when the user goes back from this one: its parent, or the start screen if it
 * has none.
 */
const parentOf = (name: ScreenName): ScreenName => {
  const parent = itemPageOf(name) ?? otherParents[name] ?? parentByName(name)
  // `HomeAplication` is the shell around all these screens, so nobody can go back to it.
  return parent && parent !== 'HomeAplication' ? parent : startScreen()
}

/** Whether `ancestor` is the screen's parent, or the parent's parent, and so on. */
const isBelow = (name: ScreenName, ancestor: ScreenName): boolean => {
  const parent = parentOf(name)
  if (parent === ancestor) return true
  return parent !== startScreen() && isBelow(parent, ancestor)
}

// ---- Returning to another screen than the parent ----

/**
 * Opens a screen from which the user comes back to the current one, even if another screen is its parent. The current
 * screen then shows the same item as before.
 */
export const openScreenThatReturnsHere = (name: ScreenName, options?: OpenOptions): void => {
  const currentName = toScreenName(session.contentScreen)
  if (currentName && needsReturnScreen(name, currentName)) {
    session.returnScreen = currentName
    session.screenThatReturns = name
    session.returnParams = session.screenParams
  }
  openScreen(name, options)
}

/**
 * Whether the app has to remember that the screen `opener` has opened the screen `name`. Otherwise, going back leads to
 * the parent of `name`.
 */
const needsReturnScreen = (name: ScreenName, opener: ScreenName) => {
  // Going back leads to the opener anyway.
  if (opener === parentOf(name)) return false
  // Going back only leads up the hierarchy, so never to the same screen or to one below it.
  return opener !== name && !isBelow(opener, name)
}

const clearReturnScreen = () => {
  session.returnScreen = ''
  session.screenThatReturns = ''
}

/**
 * Returns the screen to which the user goes back, if the current screen was opened by `openScreenThatReturnsHere`, or
 * else undefined. Also deletes it from the store, so that going back leads there only once.
 */
const takeReturnScreen = (currentName: ScreenName) => {
  const returnScreen = toScreenName(session.returnScreen)
  if (!returnScreen) return undefined
  // A screen can't return to itself.
  if (returnScreen === currentName) {
    clearReturnScreen()
    return undefined
  }
  // Can be empty, because older versions of the app only stored the return screen.
  const { screenThatReturns } = session
  // The user has gone on to a screen below `screenThatReturns`. Going back leads up to that screen first.
  if (screenThatReturns && screenThatReturns !== currentName) return undefined
  clearReturnScreen()
  // With its own parameters, the return screen shows the same item as before.
  if (screenThatReturns) session.screenParams = session.returnParams
  return returnScreen
}

/**
 * Called when the screen `name` opens. Forgets the return screen if the user has left the screen that was opened by
 * `openScreenThatReturnsHere`. Opening a screen below it doesn't count as leaving.
 */
const clearOutdatedReturnScreen = (name: ScreenName) => {
  const screenThatReturns = toScreenName(session.screenThatReturns)
  const hasLeftThatScreen = screenThatReturns && screenThatReturns !== name && !isBelow(name, screenThatReturns)
  // On the start screen, going back does nothing.
  const isStartScreen = name === startScreen()
  if (hasLeftThatScreen || isStartScreen) clearReturnScreen()
}

// ---- Going back ----

/** Returns the function that closes the topmost dialog or the open panel, or undefined if nothing is open. */
export const closeTopmostAction = (): (() => void) | undefined => {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1)
  return dialog ? () => dismissDialog(dialog) : currentScreen.getCloseAction?.()
}

/** Closes the topmost dialog or the open panel. Returns false if nothing was open. */
export const closeTopmostDialogOrPanel = (): boolean => {
  const close = closeTopmostAction()
  close?.()
  return close !== undefined
}

/**
 * Leaves the current screen, even if a dialog or panel is open. Opens the screen that has opened the current one by
 * `openScreenThatReturnsHere`, or else the parent screen. Does nothing on the start screen.
 */
export const leaveScreen = (): void => {
  const { name, parentScreen } = currentScreen
  if (name === startScreen()) return
  // The shell then restores the scroll position.
  mainWindow().isReturning = true
  // Some screens say themselves what their parent is. For the others, it follows from their name.
  const nextScreen = takeReturnScreen(name) ?? parentScreen?.() ?? parentOf(name)
  openScreen(nextScreen, { target: 'content' })
}

/** Closes the topmost dialog or the open panel. If nothing is open, leaves the screen. */
export const goBack = (): void => {
  const hasClosedPart = closeTopmostDialogOrPanel()
  if (!hasClosedPart) leaveScreen()
}

/**
 * Stores how the user goes back from the current screen, which has just started. In the shell's content frame, also
 * lets the shell pass the phone's back key on to this screen.
 */
export const initBackNavigation = (name: ScreenName, screen: BackOptions & { window: string }): void => {
  const { getCloseAction, parentScreen } = screen
  currentScreen = { name, getCloseAction, parentScreen }
  const isInContentFrame = screen.window === 'framed'
  if (!isInContentFrame) return
  // The shell calls this function when the phone's back key is pressed: see `onBackKeyDown`.
  Object.assign(window, { fonction_onBackKeyDown: goBack })
  clearOutdatedReturnScreen(name)
}

// ---- The phone's back key on screens that fill the window ----

/** Goes back in the shell's content frame. If the frame shows no screen yet, opens the quick menu. */
export const onBackKeyDown = (): void => {
  const content = findContentFrame()?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (session.contentScreen && content) content.fonction_onBackKeyDown?.()
  else replaceAppWithScreen('PageEvents_backbutton', 500)
}

/** Ignores the back key. */
const ignoreBackKey = (): void => {}

/** Opens the shell in the whole window. */
const openShell = (): void => openScreen('HomeAplication', { target: 'window' })

// The names in the platform's documents.
export { ignoreBackKey as onBackKeyDown2, openShell as onBackKeyDown3 }
