// Starts every screen. Each screen exports a `ScreenDefinition`, which describes what is special about it.
// `loadAndShowScreen` runs the steps that all screens have in common.
import { Capacitor } from '@capacitor/core'
import { html, type TemplateResult } from 'lit-html'
import { type BackOptions, initBackKey, reopenShell } from './back'
import { type LogSection, printEarlierLog, writeLog } from './console'
import { defaultLanguage } from './constants'
import { currentScreen, drawScreen, redrawScreen, replaceScreenContent, setCurrentScreen } from './currentScreen'
import { loadDeviceInfo } from './device/info'
import type { Guard } from './guards'
import { loadTexts, type TextGroup } from './langjs'
import { initLoadingOverlay, revealMode, revealScreen, setLoadingOverlayVisible } from './loadingOverlay'
import { loadOrReloadScreen, openScreen, redirectDelayMs, replaceAppWithScreen } from './navigation'
import { forgetUnconfirmedChange, unconfirmedChangeNotice } from './request/unconfirmedChange'
import { restoreUnsavedInput, trackUnsavedInput } from './request/unsavedInput'
import { isInsideIframe } from './shell'
import { keyNameInStorage } from './storage/keys'
import { persistent, session, storedNamePrefix } from './storage/stores'
import { keepFocusedElementInView } from './ui/focus'
import { drawWithoutAnnouncing } from './ui/screenReaders'
import type { ScreenName } from './wire/screenNames'

export interface ScreenDefinition extends BackOptions {
  /** Where the screen is displayed: in the whole window, or in the content frame or header frame of the shell. */
  window: 'whole' | 'framed' | 'header'

  // ---- Before the first render ----

  /** Runs when the texts have loaded, even if the screen then can't open. */
  prepare?: () => void
  /** Called in this order. */
  guards?: Guard[]
  /** Returns the bar at the top, or undefined if this kind of account can't use the screen. */
  menu?: () => TemplateResult | undefined
  /** By default, screens in the content frame load all texts, and other screens only load the general ones. */
  textTables?: TextGroup

  // ---- Content ----

  view: () => unknown
  /** Runs once, after the first render. */
  onFirstRender?: () => void
  /** Requests the data of the screen. The screen is rendered again afterwards. */
  load?: () => unknown
  /** Shows the loading overlay until `load` has finished. */
  isHiddenUntilLoaded?: boolean
  /** True by default. */
  slidesIn?: boolean

  /** Only for screens in the whole window. By default, the no-connection screen opens. */
  onOffline?: () => void

  // ---- What other screens and the log need to know ----

  /** The section of the developers' log. The default is `general`. */
  section?: LogSection
  /** Whether the screen says that an earlier change may not have gone through. Framed screens always do. */
  showsUnconfirmedChange?: true
  /** Whether the shell shows this screen again when it reopens. False for screens that only replace another for a while. */
  setsContentScreen?: boolean
}

export { redrawScreen, replaceScreenContent }

/** Lets TypeScript check the definition of a screen. */
export const defineScreen = (definition: ScreenDefinition): ScreenDefinition => definition

// ---- The start ----

export const loadAndShowScreen = async (name: ScreenName, definition: ScreenDefinition): Promise<void> => {
  const isInRightFrame = isInsideIframe() === (definition.window !== 'whole')
  if (!isInRightFrame) return openInRightFrame(name, definition)
  initPage(name, definition)
  await Promise.all([loadScreenTexts(definition), initWindow(definition)])

  definition.prepare?.()
  // If another screen is already replacing this one, the session storage belongs to that one.
  if (document.isScreenClosing) return
  const menu = definition.menu?.()
  if (definition.menu && !menu) return reopenShell()
  const mayOpen = (definition.guards ?? []).every(guard => guard(name))
  if (!mayOpen) return

  const loaded = drawAndLoad(definition, menu)
  definition.onFirstRender?.()
  revealPage(definition, loaded)
  if (definition.window === 'framed' && definition.setsContentScreen !== false) session.contentScreen = name
}

// ---- The steps, in their order ----

/** Needed, for example, if the user has entered the screen's address in the browser. */
const openInRightFrame = (name: ScreenName, definition: ScreenDefinition) => {
  if (definition.window === 'whole') openScreen(name, { target: 'window' })
  // The header only exists as a part of the shell, so open the whole shell.
  else if (definition.window === 'header') openScreen('HomeAplication')
  else openScreen(name, { target: 'content' })
}

/** Sets up what all screens have in common. The texts aren't loaded yet, so nothing here may use `Lang_txt`. */
const initPage = (name: ScreenName, definition: ScreenDefinition) => {
  setCurrentScreen(name, definition)
  initBackKey()
  keepFocusedElementInView()
  initLoadingOverlay()
  setLoadingOverlayVisible(definition.isHiddenUntilLoaded ?? false)
  printEarlierLog()
  writeLog(currentScreen.section, `Page : ${name}`)
}

const loadScreenTexts = (definition: ScreenDefinition) => {
  const language = persistent.language || defaultLanguage
  document.documentElement.lang = language
  const defaultTexts = definition.window === 'framed' ? 'all' : 'general'
  return loadOrReloadScreen(loadTexts(language, definition.textTables ?? defaultTexts))
}

/** Sets up what concerns the whole app. The shell does this for the screens in its frames. */
const initWindow = async (definition: ScreenDefinition) => {
  if (definition.window !== 'whole') return
  followAccountChanges()
  if (Capacitor.isNativePlatform()) void import('./device/systemBars').then(module => module.colorSystemBars())
  await loadDeviceInfo()
  window.addEventListener('offline', definition.onOffline ?? (() => openScreen('PageEvents_ConnectionInternet')))
}

/** Opens the sign-in if the user enters another account in another browser window. */
const followAccountChanges = () => {
  const dataOwnerKey = storedNamePrefix + keyNameInStorage('dataOwner')
  window.addEventListener('storage', ({ key, newValue }) => {
    // Without a new sign-in, this window would send requests for the wrong account.
    if (key === dataOwnerKey && newValue) replaceAppWithScreen('Compte_UserLogin', redirectDelayMs)
  })
}

const drawAndLoad = async (definition: ScreenDefinition, menu?: TemplateResult) => {
  const showsUnconfirmedChange = definition.window === 'framed' || definition.showsUnconfirmedChange
  const notice = showsUnconfirmedChange ? unconfirmedChangeNotice() : undefined
  const bar = menu && html`<div id="top_menuheader_id">${menu}</div>`
  drawWithoutAnnouncing(() => drawScreen(html`${bar}${notice}`))

  trackUnsavedInput()
  await definition.load?.()
  // If the data can't be loaded, the next screen shows the notice again.
  if (notice) forgetUnconfirmedChange()
  // Screen readers needn't announce the new data, because their users read a new screen from the top anyway.
  drawWithoutAnnouncing(redrawScreen)
  restoreUnsavedInput()
}

/** Shows the page, which is hidden at first. */
const revealPage = ({ slidesIn = true, isHiddenUntilLoaded }: ScreenDefinition, loaded: Promise<void>) => {
  if (isHiddenUntilLoaded) {
    void loaded.then(() => {
      setLoadingOverlayVisible(false)
      revealScreen(revealMode.atOnce)
    })
    return
  }
  const isAnimated = slidesIn && !currentScreen.isReopened
  revealScreen(isAnimated ? revealMode.animated : revealMode.atOnce)
}
