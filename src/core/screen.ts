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
import { loadTexts } from './langjs'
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
import { mirvaleTOKEN, persistent, session } from './storage/stores'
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
   * Which texts the screen loads. By default, screens in the content frame load both tables of texts, and other screens
   * load only the general one.
   */
  textTables?: 'none' | 'general' | 'both'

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

/** Starts a screen. If a step opens another screen instead, the later steps don't run. */
export const loadAndShowScreen = async (name: ScreenName, definition: ScreenDefinition): Promise<void> => {
  if (!isInRightFrame(definition)) return openInRightFrame(name, definition)
  initPage(name, definition)
  const textsLoaded = loadScreenTexts(definition)
  if (definition.window === 'whole') await connectToPhone(definition)
  else forwardBackKeyToMainWindow()
  if (!(await textsLoaded)) return reloadWithBackoff()

  const menu = definition.menu?.()
  const isMenuMissing = definition.menu !== undefined && !menu
  // This screen isn't for the user's kind of account, so `menu` has opened the shell again. Clear the stored screen,
  // because the shell would otherwise show this one once more.
  if (isMenuMissing && session.contentScreen === name) session.contentScreen = ''
  const mayOpen = !isMenuMissing && (definition.guards ?? []).every(guard => guard(name))
  // The menu or a guard has opened another screen, which now shows the notices that were meant for this one.
  if (!mayOpen) return deferUnconfirmedChangeNotice(name)

  initRenderer(definition, menu)
  drawWithoutAnnouncing(redrawScreen)
  const loaded = loadData(name, definition)
  definition.onFirstRender?.()
  revealPage(name, definition, loaded)
  const isContentScreen = definition.window === 'framed' && definition.setsContentScreen !== false
  if (isContentScreen) session.contentScreen = name
}

// ---- The steps, in their order ----

const isInRightFrame = ({ window: placement }: ScreenDefinition) => isInsideIframe() === (placement !== 'whole')

/**
 * Opens a screen where it belongs. Needed if the user enters the address of a framed screen in the browser, for
 * example.
 */
const openInRightFrame = (name: ScreenName, { window: placement }: ScreenDefinition) => {
  if (placement === 'whole') openScreen(name, { target: 'window' })
  // `HomeAplication` is the shell. It always displays the header, so opening the shell is enough.
  else if (placement === 'header') openScreen('HomeAplication')
  else openScreen(name, { target: 'content' })
}

/** Stores what requests need to know about the screen. */
const initScreenContext = (name: ScreenName, definition: ScreenDefinition) => {
  screenContext.placement = placements[definition.window]
  screenContext.logSection = definition.section ?? logSection.general
  screenContext.screenToCheck = definition.resultScreen ?? name
  screenContext.isReopened = session.contentScreen === name
}

/** Prepares everything that doesn't need the texts of the screen. */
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

/** Returns false if the texts couldn't be loaded. */
const loadScreenTexts = ({ window: placement, textTables }: ScreenDefinition) => {
  const language = persistent.language || defaultLanguage
  document.documentElement.lang = language
  const defaultTables = placement === 'framed' ? 'both' : 'general'
  return loadTexts(language, textTables ?? defaultTables).then(
    () => true,
    () => false,
  )
}

/**
 * Opens the sign-in when the user leaves or changes the account in another window of the browser. Otherwise, requests
 * from this window would be sent for the other account.
 */
const followAccountChanges = () => {
  // `mirvaleTOKEN` is only the prefix of all stored names. `dataOwner` says whose data the phone holds.
  const ownerKey = `${mirvaleTOKEN}${keyNameInStorage('dataOwner')}`
  // The browser sends this event only if another window has changed a stored value. `key` is the name of this value.
  window.addEventListener('storage', ({ key }) => {
    // Opens the sign-in after 100 milliseconds.
    if (key === ownerKey) replaceAppWithScreen('Compte_UserLogin', 100)
  })
}

/** Reacts to the phone's back key and to a lost connection. For screens in the shell's frames, the shell does this. */
const connectToPhone = async ({
  onOffline = () => openScreen('PageEvents_ConnectionInternet'),
  onBackKey = ignoreBackKey,
}: ScreenDefinition) => {
  followAccountChanges()
  void colorSystemBarsOnPhone()
  await readDeviceInfo()
  window.addEventListener('offline', onOffline)
  addBackKeyListener(() => {
    const hasClosedPart = closeTopmostDialogOrPanel()
    if (!hasClosedPart) onBackKey()
  })
}

/**
 * Shows a notice above the view: an earlier change got no response. The notice links to `screenToCheck`, where the user
 * can check the change, unless that is the current screen.
 */
const showUnansweredNotice = async (name: ScreenName, screenToCheck: ScreenName | '', loaded: Promise<void>) => {
  const { unconfirmedChangeNotice } = await import('./flashMessages')
  // Shown before the data has loaded, because the user may already be looking for the change.
  restoredState.unconfirmedChangeNotice = unconfirmedChangeNotice(screenToCheck === name ? '' : screenToCheck)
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
 * Requests the data of the screen, and renders the screen again with the data. Until then, the user may tap again
 * because nothing seems to happen. That doesn't restart the screen.
 */
const requestData = (definition: ScreenDefinition) => {
  markScreenAsLoading(session.screenParams)
  return Promise.resolve(definition.load?.()).then(() => {
    markScreenAsLoaded()
    drawWithoutAnnouncing(redrawScreen)
  })
}

/** Requests the data of the screen, then shows what earlier screens have left: messages, and unsaved input. */
const loadData = (name: ScreenName, definition: ScreenDefinition) => {
  const showsMessages = definition.window === 'framed' || definition.showsFlashMessages
  const typed = trackUnsavedInput(currentItemKey)
  const screenToCheck = findScreenToCheckChange(name)
  const loaded = requestData(definition)

  const hasUnsavedInput = Object.keys(typed).length > 0
  void loaded.then(async () => {
    if (showsMessages) await showStoredMessage()
    if (hasUnsavedInput) await restoreUnsavedInput(definition, typed)
  })
  if (showsMessages && screenToCheck !== undefined) void showUnansweredNotice(name, screenToCheck, loaded)
  return loaded
}

/**
 * Shows the page, which is hidden until now. A screen with `isHiddenUntilLoaded` replaces the loading overlay once its
 * data has loaded. Any other screen appears at once, with an animation unless it was only reloaded.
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
  const isReloaded = session.contentScreen === name
  const isAnimated = slidesIn && !isReloaded
  revealScreen(isAnimated ? revealMode.animated : revealMode.atOnce)
}

// ---- Rendering ----

export { redrawScreen }

/** What the screen displays in place of its view, or undefined to display the view. */
let replacement: unknown

/** Replaces the view, for example by a message that the user lacks the rights. */
export const replaceScreenContent = (content: unknown): void => {
  replacement = content
  markScreenAsLoaded()
  redrawScreen()
}

/** Makes `redrawScreen` render this screen: its menu, notices about earlier screens and unsaved input, and its view. */
const initRenderer = ({ view }: ScreenDefinition, menu?: TemplateResult) =>
  setRenderer(() => {
    const page = document.getElementById('AllPage') as HTMLElement
    const bar = menu && html`<div id="top_menuheader_id">${menu}</div>`
    const content = replacement ?? [restoredState.inputNotice, view()]
    drawKeepingFocus(page, () => render(html`${bar}${restoredState.unconfirmedChangeNotice}${content}`, page))
    // Restored input can open further fields, which now exist and are filled in, too.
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
export const requireCurrentInstallStep: Guard = name => {
  const isCurrentStep = toScreenName(persistent.installScreen) === name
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
 * Returns a guard that opens the sign-in if the section isn't available to the account. After the sign-in, the app
 * requests the available sections again. A screen that is only reloaded stays open. With `rendersMeanwhile`, the screen
 * is displayed until the sign-in opens.
 */
export const requireSectionAccess =
  (isAvailable: () => boolean, { rendersMeanwhile = false } = {}): Guard =>
  name => {
    const isReloaded = session.contentScreen === name
    if (isReloaded || isAvailable()) return true
    leaveShell('Compte_UserLogin')
    return rendersMeanwhile
  }

/**
 * Returns a guard that opens the start of the app if the section has been closed, even if the user was already in it.
 */
export const requireSectionToBeOpen =
  (isOpen: () => boolean): Guard =>
  () => {
    if (isOpen()) return true
    leaveShell('index')
    return false
  }
