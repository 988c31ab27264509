// Starts every screen. A screen's module exports a `ScreenDefinition`, which only says how the screen differs from the
// others. `loadAndShowScreen` runs the steps that all screens have in common.
import { html, render, type TemplateResult } from 'lit-html'
import {
  type BackOptions,
  closeTopmostDialogOrPanel,
  onBackKeyDown2 as ignoreBackKey,
  initBackNavigation,
} from './back'
import {
  type LogSection,
  logSection,
  Function_consolelog as printEarlierLog,
  Function_console as writeLog,
} from './console'
import { Divor_lang as defaultLanguage } from './constants'
import { addBackKeyListener, colorSystemBarsOnPhone, forwardBackKeyToMainWindow } from './device/app'
import { readDeviceInfo } from './device/info'
import { redrawScreen, setRenderer } from './draw'
import { loadTexts, type TextGroup } from './langjs'
import {
  fonction_pageAjaxLoding as initLoadingOverlay,
  revealMode,
  DocumentReadyStateCompleteAllPage as revealScreen,
  setLoadingOverlayVisible,
} from './loadingOverlay'
import {
  isInsideIframe,
  markScreenAsLoaded,
  markScreenAsLoading,
  openScreen,
  openScreenIfExists,
  redirectDelayMs,
  reloadWithBackoff,
  replaceAppWithScreen,
} from './navigation'
import { placements, screenContext } from './request/screenContext'
import {
  deferUnconfirmedChangeNotice,
  findScreenToCheckChange,
  markUnconfirmedChangesAsShown,
} from './request/unconfirmedChanges'
import { type FieldChanges, restoredState, trackUnsavedInput } from './request/unsavedInput'
import { currentItemKey } from './screenParams'
import { keyNameInStorage } from './storage/keys'
import { persistent, session, mirvaleTOKEN as storedNamePrefix } from './storage/stores'
import { isUserSignedIn } from './storage/userStorage'
import { drawKeepingFocus, keepFocusedElementInView } from './ui/focus'
import { drawWithoutAnnouncing } from './ui/liveRegion'
import { ignoreTapsAfterLayoutShift } from './ui/misclicks'
import { keepLangAttributesUpdated } from './ui/textLanguages'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

/** Returns whether the screen may open. If not, the guard has already opened another screen. */
export type Guard = (screen: ScreenName) => boolean

export interface ScreenDefinition extends BackOptions {
  /** Where the screen is displayed: in the whole window, in the shell's content frame, or in its header frame. */
  window: 'whole' | 'framed' | 'header'

  // ---- Before the first render ----

  /** Functions that decide whether the screen may open. They are called in this order. */
  guards?: Guard[]
  /** Returns the bar above the view. Returns undefined if the account has no such bar and another screen opens. */
  menu?: () => TemplateResult | undefined
  /**
   * Which texts the screen loads. By default, screens in the content frame load all texts. Other screens only load the
   * general ones, because most of them, such as the sign-in, need no others.
   */
  textTables?: TextGroup

  // ---- Content ----

  view: () => unknown
  /** Runs once, after the first render. */
  onFirstRender?: () => void
  /** Requests the data of the screen, which is rendered again afterwards. */
  load?: () => unknown
  /** Covers the screen with the loading overlay until `load` has finished. */
  isHiddenUntilLoaded?: boolean
  /** False if the screen appears without an animation. */
  slidesIn?: boolean
  /**
   * Opens a form that the user usually opens by a tap. Called if the screen has unsaved input, which may belong to this
   * form.
   */
  reopenForm?: (typed: FieldChanges) => unknown

  // ---- Events, only for screens in the whole window ----

  /** By default, the no-connection screen opens. */
  onOffline?: () => void
  /** Runs when the phone's back key is pressed while no dialog or panel is open. By default, nothing happens. */
  onBackKey?: () => void

  // ---- What other screens and the log need to know ----

  /** The section of the developers' log, by default `general`. */
  section?: LogSection
  /** Shows messages about earlier screens, such as failed requests. Screens in the content frame always do. */
  showsFlashMessages?: true
  /** Where the user can check a change, if the current screen can't be opened again without its parameters. */
  resultScreen?: ScreenName
  /** False if the screen only replaces another for a while. The replaced screen stays the shell's `contentScreen`. */
  setsContentScreen?: boolean
}

/**
 * Returns the definition unchanged. Used for the default export of a screen's module, so that its types are checked.
 */
export const defineScreen = (definition: ScreenDefinition): ScreenDefinition => definition

// ---- The start ----

/**
 * Starts a screen: sets up the page, loads its texts, and shows the screen if it may open. Otherwise, `mayOpen` has
 * opened another screen, which also shows the notices that were meant for this one.
 */
export const loadAndShowScreen = async (name: ScreenName, definition: ScreenDefinition): Promise<void> => {
  if (!isInRightFrame(definition)) return openInRightFrame(name, definition)
  initPage(name, definition)
  const textsLoaded = loadScreenTexts(definition)
  if (definition.window === 'whole') await initWholeWindow(definition)
  else forwardBackKeyToMainWindow()
  if (!(await textsLoaded)) return reloadWithBackoff()

  const menu = definition.menu?.()
  if (mayOpen(name, definition, menu)) showScreen(name, definition, menu)
  else deferUnconfirmedChangeNotice(name)
}

/**
 * Displays the screen and requests its data. Also stores the name of a framed screen, so that the shell, the window
 * around it, shows this screen again when it reopens. Screens that only replace another for a while set
 * `setsContentScreen` to false, and aren't stored.
 */
const showScreen = (name: ScreenName, definition: ScreenDefinition, menu?: TemplateResult) => {
  initRenderer(definition, menu)
  drawWithoutAnnouncing(redrawScreen)
  const loaded = loadData(name, definition)
  definition.onFirstRender?.()
  revealPage(name, definition, loaded)
  const canShellReopenIt = definition.window === 'framed' && definition.setsContentScreen !== false
  if (canShellReopenIt) session.contentScreen = name
}

// ---- The steps, in their order ----

const isInRightFrame = (definition: ScreenDefinition) => isInsideIframe() === (definition.window !== 'whole')

/**
 * Opens a screen where it belongs: in the whole window, or in the header or the content frame of the shell. Needed if
 * the user enters the screen's address in the browser, for example. The shell, which is called `HomeAplication`, always
 * contains its header, so opening the shell also shows the header.
 */
const openInRightFrame = (name: ScreenName, definition: ScreenDefinition) => {
  if (definition.window === 'whole') openScreen(name, { target: 'window' })
  else if (definition.window === 'header') openScreen('HomeAplication')
  else openScreen(name, { target: 'content' })
}

/** True if this screen is already stored as the one in the shell: it was reloaded, or opens together with the shell. */
const wasOpenLast = (name: ScreenName) => session.contentScreen === name

/** Stores what requests need to know about the screen. */
const initScreenContext = (name: ScreenName, definition: ScreenDefinition) => {
  screenContext.placement = placements[definition.window]
  screenContext.logSection = definition.section ?? logSection.general
  screenContext.screenToCheck = definition.resultScreen ?? name
  screenContext.isReopened = wasOpenLast(name)
}

/**
 * Sets up what all screens have in common: going back, protection from misclicks, accessibility, the loading overlay and
 * the developers' log. Runs before the texts of the screen are loaded, so nothing here may use `Lang_txt`.
 */
const initPage = (name: ScreenName, definition: ScreenDefinition) => {
  initBackNavigation(name, definition)
  ignoreTapsAfterLayoutShift()
  keepLangAttributesUpdated()
  keepFocusedElementInView()
  initScreenContext(name, definition)
  initLoadingOverlay()
  setLoadingOverlayVisible(definition.isHiddenUntilLoaded ?? false)
  printEarlierLog()
  writeLog(screenContext.logSection, `Page : ${name}`)
}

/**
 * Loads the texts of the screen in the user's language. Most screens outside the shell's content frame only need the
 * general texts. Returns false if the texts couldn't be loaded.
 */
const loadScreenTexts = async (definition: ScreenDefinition) => {
  const language = persistent.language || defaultLanguage
  document.documentElement.lang = language
  const defaultTexts = definition.window === 'framed' ? 'all' : 'general'
  try {
    await loadTexts(language, definition.textTables ?? defaultTexts)
    return true
  } catch {
    return false
  }
}

/**
 * Opens the sign-in when the user leaves or changes the account in another window of the browser, which changes the
 * stored `dataOwner`. Otherwise, requests from this window would be sent for the other account.
 */
const followAccountChanges = () => {
  const dataOwnerKey = storedNamePrefix + keyNameInStorage('dataOwner')
  const onChangeInOtherWindow = ({ key }: StorageEvent) => {
    if (key === dataOwnerKey) replaceAppWithScreen('Compte_UserLogin', redirectDelayMs)
  }
  window.addEventListener('storage', onChangeInOtherWindow)
}

/** Reacts to the phone's back key: closes the topmost dialog or panel. If none is open, calls `onBackKey`. */
const handleBackKey = ({ onBackKey = ignoreBackKey }: ScreenDefinition) =>
  addBackKeyListener(() => {
    const hasClosedPart = closeTopmostDialogOrPanel()
    if (!hasClosedPart) onBackKey()
  })

/**
 * Sets up a screen that fills the window, such as the shell: it follows account changes, colours the system bars, reads
 * what kind of phone it is, and reacts to a lost connection and the back key. Screens in the shell's frames needn't do
 * this, because the shell does it for them.
 */
const initWholeWindow = async (definition: ScreenDefinition) => {
  followAccountChanges()
  void colorSystemBarsOnPhone()
  await readDeviceInfo()
  const openNoConnectionScreen = () => openScreen('PageEvents_ConnectionInternet')
  window.addEventListener('offline', definition.onOffline ?? openNoConnectionScreen)
  handleBackKey(definition)
}

/** The shell opens the last screen again. If this is the last one, makes the shell open the start screen instead. */
const makeShellForget = (name: ScreenName) => {
  if (wasOpenLast(name)) session.contentScreen = ''
}

/**
 * Returns whether the screen may open. If not, another screen is already opening: a guard has opened it, or
 * `definition.menu` has opened the shell, because this kind of account can't use the screen. `makeShellForget` then
 * prevents the shell from opening this screen again.
 */
const mayOpen = (name: ScreenName, definition: ScreenDefinition, menu?: TemplateResult) => {
  const isForOtherAccounts = definition.menu !== undefined && !menu
  if (isForOtherAccounts) {
    makeShellForget(name)
    return false
  }
  return (definition.guards ?? []).every(guard => guard(name))
}

/**
 * Says above the view, where the page displays `restoredState`, that there was no response to an earlier change. A
 * button opens `screenToCheck`, where the user can check the change, unless they are already there. If they leave
 * before the data has loaded, `await loaded` never ends, so the notice isn't marked as shown and appears again.
 */
const showUnconfirmedChange = async (name: ScreenName, screenToCheck: ScreenName | '', loaded: Promise<void>) => {
  const { unconfirmedChangeNotice } = await import('./flashMessages')
  const screenOfButton = screenToCheck === name ? '' : screenToCheck
  restoredState.unconfirmedChangeNotice = unconfirmedChangeNotice(screenOfButton)
  redrawScreen()
  await loaded
  markUnconfirmedChangesAsShown(name)
}

/** Shows the message that an earlier screen has stored for this one, if any. */
const showStoredMessage = async () => {
  if (!persistent.flashMessage) return
  const flashMessages = await import('./flashMessages')
  flashMessages.showFlashMessage(persistent.flashMessage)
}

/** Fills the fields with what the user had typed before they left the screen without saving. */
const restoreUnsavedInput = async ({ reopenForm }: ScreenDefinition, typed: FieldChanges) => {
  const { refillUnsavedInput } = await import('./request/refillUnsavedInput')
  reopenForm?.(typed)
  refillUnsavedInput(typed)
}

/**
 * Requests the data of the screen, and renders the screen again with the data. Screen readers needn't announce the
 * data, because the user reads a new screen from its beginning.
 */
const requestData = (definition: ScreenDefinition) => {
  markScreenAsLoading()
  return Promise.resolve(definition.load?.()).then(() => {
    markScreenAsLoaded()
    drawWithoutAnnouncing(redrawScreen)
  })
}

/** Whether the screen shows messages about earlier screens. */
const showsMessages = (definition: ScreenDefinition) => definition.window === 'framed' || definition.showsFlashMessages

/** When the data has loaded, shows the message from an earlier screen, and then what the user had typed on this one. */
const showMessageAndInput = async (definition: ScreenDefinition, unsavedInput: FieldChanges, loaded: Promise<void>) => {
  // Check this now, because `unsavedInput` also receives what the user types while the data loads.
  const hasUnsavedInput = Object.keys(unsavedInput).length > 0
  await loaded
  if (showsMessages(definition)) await showStoredMessage()
  if (hasUnsavedInput) await restoreUnsavedInput(definition, unsavedInput)
}

/**
 * Requests the data of the screen. Once the data has loaded, shows the message that an earlier screen has stored, and
 * restores unsaved input. A notice about a change without a response appears earlier, because the user may already be
 * looking for the change. But it only counts as shown once the data has loaded.
 */
const loadData = (name: ScreenName, definition: ScreenDefinition) => {
  const inputOfLastVisit = trackUnsavedInput(currentItemKey)
  const screenToCheckChange = findScreenToCheckChange(name)
  const loaded = requestData(definition)
  void showMessageAndInput(definition, inputOfLastVisit, loaded)
  const hasUnconfirmedChange = screenToCheckChange !== undefined
  if (hasUnconfirmedChange && showsMessages(definition)) void showUnconfirmedChange(name, screenToCheckChange, loaded)
  return loaded
}

/**
 * Shows the page, which `index.html` hides at first. A screen with `isHiddenUntilLoaded` replaces the loading overlay
 * once its data has loaded. Any other screen appears immediately. It isn't animated if `wasOpenLast` is true, because
 * it was then only reloaded, or opens together with the shell.
 */
const revealPage = (name: ScreenName, definition: ScreenDefinition, loaded: Promise<void>) => {
  const { slidesIn = true, isHiddenUntilLoaded } = definition
  if (isHiddenUntilLoaded) {
    void loaded.then(() => {
      setLoadingOverlayVisible(false)
      revealScreen(revealMode.atOnce)
    })
    return
  }
  const isAnimated = slidesIn && !wasOpenLast(name)
  revealScreen(isAnimated ? revealMode.animated : revealMode.atOnce)
}

// ---- Rendering ----

export { redrawScreen }

/** What the screen displays in place of its view. Undefined until `replaceScreenContent` is called. */
let contentInsteadOfView: unknown

/** Replaces the view, for example by a message that the user lacks the rights. */
export const replaceScreenContent = (content: unknown): void => {
  contentInsteadOfView = content
  markScreenAsLoaded()
  redrawScreen()
}

/** Returns the content of the page: the menu, notices, and the view or what `replaceScreenContent` shows instead. */
const pageContent = (view: () => unknown, menu?: TemplateResult) => {
  const bar = menu && html`<div id="top_menuheader_id">${menu}</div>`
  const content = contentInsteadOfView ?? [restoredState.inputNotice, view()]
  return html`${bar}${restoredState.unconfirmedChangeNotice}${content}`
}

/**
 * Sets what `redrawScreen` does on this screen. If there is unsaved input to restore, `fillNextField` fills in a single
 * field, because it can reveal others, and calls `redrawScreen` again until no field is left.
 */
const initRenderer = ({ view }: ScreenDefinition, menu?: TemplateResult) =>
  setRenderer(() => {
    const page = document.getElementById('AllPage') as HTMLElement
    const content = pageContent(view, menu)
    drawKeepingFocus(page, () => render(content, page))
    restoredState.fillNextField?.()
  })

// ---- Guards ----

/** Opens the start of the app if the user hasn't signed in. A browser can open any screen by its address. */
export const requireSignIn: Guard = () => {
  if (isUserSignedIn()) return true
  // The token can belong to an account that the user has left in another window.
  session.sessionToken = ''
  openScreen('index')
  return false
}

/** Opens the current step of the installation, or the start of the app, if this isn't the current step. */
export const requireCurrentInstallStep: Guard = screenName => {
  const isCurrentStep = toScreenName(persistent.installScreen) === screenName
  if (isCurrentStep) return true
  const hasOpenedStep = openScreenIfExists(persistent.installScreen)
  if (!hasOpenedStep) openScreen('index')
  return false
}

/** Opens a screen in place of the whole shell. The shell then starts at the account's start screen again. */
const leaveShell = (nextScreen: ScreenName) => {
  session.contentScreen = ''
  persistent.startScreen = 'Home'
  openScreen(nextScreen, { target: 'window', delayMs: 100 })
}

/**
 * True for a screen that is only reloaded, or opens together with the shell. `requireSectionAccess` doesn't check it:
 * otherwise, a user without access to the start screen would return to the sign-in after each sign-in.
 */
const isReloadedOrOpensWithShell = (name: ScreenName) => wasOpenLast(name)

/**
 * Returns a guard that opens the sign-in if the account doesn't have this section of the app, because signing in
 * updates the account's sections. The screen that opens with the shell after the sign-in is always allowed, so that the
 * sign-in can't open again and again. With `rendersMeanwhile`, the guard lets the screen appear until the sign-in
 * opens.
 */
export const requireSectionAccess =
  (isAvailable: () => boolean, { rendersMeanwhile = false } = {}): Guard =>
  name => {
    if (isReloadedOrOpensWithShell(name) || isAvailable()) return true
    leaveShell('Compte_UserLogin')
    return rendersMeanwhile
  }

/**
 * Returns a guard that opens `index`, the start of the app, if the platform has closed this section, such as the store.
 */
export const requireSectionToBeOpen =
  (isOpen: () => boolean): Guard =>
  () => {
    if (isOpen()) return true
    leaveShell('index')
    return false
  }
