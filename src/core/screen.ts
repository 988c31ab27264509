// How every screen starts. A screen states what differs; the sequence stands here alone.
import { html, render, type TemplateResult } from 'lit-html'
import { type BackOptions, closeTopmostPart, initBackNavigation, onBackKeyDown2 } from './back'
import { Function_console, Function_consolelog, type LogSection, logSection } from './console'
import { Divor_lang } from './constants'
import { forwardBackKeyToShell, onBackKey, styleSystemBars } from './device/app'
import { readDeviceInfo } from './device/info'
import { draw, setRenderer } from './draw'
import { loadTexts } from './langjs'
import {
  isFramed,
  markLoaded,
  markLoading,
  openScreen,
  openScreenByName,
  redirectApp,
  reloadWithBackoff,
} from './navigation'
import { screenContext } from './request/screenContext'
import { findScreenToCheck, markNotesAsShown, showNotesOnNextScreen } from './request/unanswered'
import { type FieldChanges, restoredState, trackInput } from './request/unsavedInput'
import { DocumentReadyStateCompleteAllPage, fonction_pageAjaxLoding, showLoadingOverlay } from './reveal'
import { currentItemKey } from './screenParams'
import { storedName } from './storage/keys'
import { mirvaleTOKEN, persistent, session } from './storage/stores'
import { isSignedInHere } from './storage/userStorage'
import { keepFocus, keepFocusInSight } from './ui/focus'
import { drawWithoutAnnouncing } from './ui/liveRegion'
import { preventMisclicks } from './ui/misclicks'
import { markTextLanguages } from './ui/textLanguages'
import type { ScreenName } from './wire/screenNames'
import { screenOf } from './wire/screenOf'

/** True lets the start go on; false ends it: the guard has sent the person elsewhere. */
export type Guard = (screen: ScreenName) => boolean

export interface Screen extends BackOptions {
  /** Alone in the whole window, in the shell's content, or in the shell's header. */
  window: 'whole' | 'framed' | 'header'
  /** The section of the developers' log; `general` unless stated. */
  section?: LogSection
  /** Whether it tells what became of something on the screen before. In the shell's content each one does. */
  showsFlash?: true
  /** Where to look for what it changes when nothing is handed over any more; the screen itself unless stated. */
  foundOn?: ScreenName
  /** The text tables that the screen shows; both in the shell's content, else the general one. */
  tables?: 'none' | 'general' | 'both'
  /** What going offline does on a whole-window screen; it opens the no-connection screen unless stated. */
  offline?: () => void
  /** The phone's back key on a whole-window screen; nothing unless stated. */
  backKey?: () => void
  /** The bar above the view; undefined when the account has no such bar and the window was sent away. */
  menu?: () => TemplateResult | undefined
  /** Who may enter, in order: the hand-over value, switches, rights. */
  guards?: Guard[]
  /** Keeps the loading overlay up until the first request has its answer. */
  waits?: boolean
  /** False for a screen that always shows in its place, even when it is newly opened. */
  slides?: false
  /** False for what only stands in for a screen: the shell goes on knowing the one before it. */
  recorded?: false
  /** The first request. The view is drawn again when it is done. */
  load?: () => unknown
  /** Opens the form that otherwise a tap opens, when something typed waits in it. */
  resume?: (typed: FieldChanges) => unknown
  view: () => unknown
  /** What has to be done once the view stands. */
  bind?: () => void
}

export { draw }

/** States a screen; a module gives it as its default export. */
export const screen = (of: Screen) => of

let instead: unknown

/** Shows something else in place of what the screen is about. */
export const replaceView = (content: unknown) => {
  instead = content
  markLoaded()
  draw()
}

/** Loads the shell, or the whole window, when a screen finds itself in the wrong place. */
const inPlace = (name: ScreenName, of: Screen) => {
  const framed = isFramed()
  if (of.window === 'whole' && framed) openScreen(name, { in: 'window' })
  else if (of.window === 'header' && !framed) openScreen('HomeAplication')
  else if (of.window === 'framed' && !framed) openScreen(name, { in: 'content' })
  else return true
  return false
}

/**
 * Runs the first request. Behind it come what somebody had typed here, and what became of requests on the screen before;
 * each is loaded only when there is something to tell.
 */
const load = (name: ScreenName, of: Screen) => {
  const showsFlash = of.window === 'framed' || of.showsFlash
  const typed = trackInput(currentItemKey)
  const place = findScreenToCheck(name)
  markLoading(session.screenParams)
  const loaded = Promise.resolve(of.load?.()).then(() => {
    markLoaded()
    drawWithoutAnnouncing(draw)
  })
  const left = Object.keys(typed).length > 0
  void loaded.then(async () => {
    if (showsFlash && persistent.flashMessage)
      (await import('./flashMessages')).showFlashMessage(persistent.flashMessage)
    if (!left) return
    const { restoreInput } = await import('./request/restoreInput')
    of.resume?.(typed)
    restoreInput(typed)
  })
  if (place !== undefined && showsFlash) {
    // Nobody waits for what they look for without knowing why.
    void import('./flashMessages').then(async ({ noAnswerNotice }) => {
      restoredState.unansweredNotice = noAnswerNotice(place === name ? '' : place)
      draw()
      await loaded
      markNotesAsShown(name)
    })
  }
  return loaded
}

const modes = { whole: 'n', framed: 'y', header: 'z' } as const

export const start = async (name: ScreenName, of: Screen) => {
  if (!inPlace(name, of)) return
  initBackNavigation(name, of)
  preventMisclicks()
  markTextLanguages()
  const { section = logSection.general, tables = of.window === 'framed' ? 'both' : 'general' } = of
  screenContext.placement = modes[of.window]
  screenContext.logSection = section
  screenContext.screenToCheck = of.foundOn ?? name
  screenContext.isReopened = session.contentScreen === name

  const waits = of.waits ?? false
  fonction_pageAjaxLoding()
  showLoadingOverlay(waits)
  Function_consolelog()
  Function_console(section, `Page : ${name}`)

  const language = persistent.language || Divor_lang
  document.documentElement.lang = language
  const texts = loadTexts(language, tables).then(
    () => true,
    () => false,
  )
  keepFocusInSight()
  if (of.window === 'whole') {
    // Another window of the browser has left the account, or entered one: what is sent from here would be done there.
    window.addEventListener('storage', ({ key }) => {
      if (key === `${mirvaleTOKEN}${storedName('dataOwner')}`) redirectApp('Compte_UserLogin', 100)
    })
    void styleSystemBars()
    await readDeviceInfo()
    window.addEventListener('offline', of.offline ?? (() => openScreen('PageEvents_ConnectionInternet')))
    onBackKey(() => closeTopmostPart() || (of.backKey ?? onBackKeyDown2)())
  } else {
    forwardBackKeyToShell()
  }
  if (!(await texts)) return reloadWithBackoff()

  const menu = of.menu?.()
  if (of.menu && !menu) {
    // The shell would open a recorded screen again, for ever.
    if (session.contentScreen === name) session.contentScreen = ''
    return showNotesOnNextScreen(name)
  }
  for (const guard of of.guards ?? []) if (!guard(name)) return showNotesOnNextScreen(name)

  setRenderer(() => {
    const bar = menu && html`<div id="top_menuheader_id">${menu}</div>`
    const page = document.getElementById('AllPage') as HTMLElement
    const shown = instead ?? [restoredState.inputNotice, of.view()]
    keepFocus(page, () => render(html`${bar}${restoredState.unansweredNotice}${shown}`, page))
    restoredState.fillNextField?.()
  })
  drawWithoutAnnouncing(draw)
  const loaded = load(name, of)
  of.bind?.()
  const slides = of.slides !== false && !waits && session.contentScreen !== name
  const reveal = () => DocumentReadyStateCompleteAllPage(slides ? 'b' : 'a')
  if (waits) {
    void loaded.then(() => {
      showLoadingOverlay(false)
      reveal()
    })
  } else {
    reveal()
  }
  if (of.window === 'framed' && of.recorded !== false) session.contentScreen = name
}

// ---- Guards ----

/** A window of the browser may open at any address, but has yet to sign in. */
export const requireSignIn: Guard = () => {
  if (isSignedInHere()) return true
  session.sessionToken = ''
  openScreen('index')
  return false
}

/** Install screens open only when they are the recorded step; otherwise the recorded one opens, or the start. */
export const requireInstallStep: Guard = name => {
  if (screenOf(persistent.installScreen) === name) return true
  if (!openScreenByName(persistent.installScreen)) openScreen('index')
  return false
}

const startAgain = (at: ScreenName) => {
  session.contentScreen = ''
  persistent.startScreen = 'Home'
  openScreen(at, { in: 'window', after: 100 })
}

/**
 * A section opens when it is allowed or already shown; otherwise the person signs in to the account again.
 * A soft entry only schedules that move, and the start goes on meanwhile.
 */
export const requireSectionAccess =
  (allowed: () => boolean, { soft = false } = {}): Guard =>
  name => {
    if (session.contentScreen === name || allowed()) return true
    startAgain('Compte_UserLogin')
    return soft
  }

/** A section that was closed since, while the person was still on its screens, leads to the start of the app. */
export const requireOpenSection =
  (isOpen: () => boolean): Guard =>
  () => {
    if (isOpen()) return true
    startAgain('index')
    return false
  }
