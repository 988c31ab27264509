// Opens screens. Every screen is a separate page, so its timers and variables end when another screen replaces it. If
// several screens are to open within a moment:
//
// - Opening a screen cancels the action of the previous tap, or the screen that it was about to open.
// - Reloading the current screen waits for the screen that a tap is about to open, and gives way to it. So does the screen
//   that follows after a change was saved.
// - After `replaceAppWithScreen`, no other screen opens.
import { beginReplacing, displayedScreen, findContentFrame } from './shell'
import { session } from './storage/stores'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

/** Where a screen opens: in place of the current one, in the whole window, or in the shell's content frame. */
export type TargetFrame = 'here' | 'window' | 'content'

export interface OpenOptions {
  /** The default is `here`. */
  target?: TargetFrame
  /** By default, the screen opens immediately. */
  delayMs?: number
  /** What the screen is about: see `screenParams.ts`. By default, the parameters don't change. */
  params?: string
  /** Other values that the screen reads from the session storage. */
  sessionValues?: Partial<typeof session>
  /** Whether the screen opens because the user goes back. Only for screens in the content frame. */
  isReturning?: boolean
}

/** How long a tapped control looks pressed before its action runs or the next screen opens. */
export const pressEffectMs = 400

/** The delay before the app opens another screen by itself, for example if the user isn't allowed to see the current one. */
export const redirectDelayMs = 100

export const screenUrl = (name: ScreenName): string => `/?${name}`

/** Never resolves. Code that awaits it stops there, so it doesn't change the current screen before the next one opens. */
export const waitUntilScreenCloses = (): Promise<never> => new Promise<never>(() => {})

// ---- Opening a screen ----

/** The timer that runs the action of the last tap. */
let pendingAction: ReturnType<typeof setTimeout>

/** The time by which the tapped screen has opened, as in `performance.now()`. */
let tappedScreenOpensAt = 0

/** Browsers may run a timer some milliseconds late, even after one that was due later. This also allows for busy phones. */
const maxTimerDelayMs = 50

/** Called for each tap, so that only the last one counts. */
export const cancelPendingNavigation = (): void => clearTimeout(pendingAction)

/** Runs the action of a tap after the press effect, unless the user taps something else during this time. */
export const runWhenPressEffectEnds = (action: () => void): void => {
  pendingAction = setTimeout(action, pressEffectMs)
}

export const openScreen = (name: ScreenName, options: OpenOptions = {}): void => {
  cancelPendingNavigation()
  const { target = 'here', delayMs } = options
  if (delayMs === undefined) {
    openNow(name, options)
    return
  }
  const timer = setTimeout(openNow, delayMs, name, options)
  // Another tap can still cancel the opening of a screen in the content frame, and of one that a tap opens in the whole window,
  // such as the camera. Only taps use `pressEffectMs` there. A redirect, for example to the sign-in, can't be cancelled.
  if (target === 'content' || (target === 'window' && delayMs === pressEffectMs)) pendingAction = timer
  // The app often opens a screen with the target `here` by itself, so there is no tap that others have to give way to.
  if (target !== 'here') tappedScreenOpensAt = performance.now() + delayMs + maxTimerDelayMs
}

const openNow = (name: ScreenName, { target = 'here', params, sessionValues, isReturning = false }: OpenOptions) => {
  if (isAppLeaving()) return
  // Read this first, because `session` describes the next screen from here on.
  const displayed = displayedScreen()
  // Only store these now. If another tap had cancelled the opening, its screen would read them.
  Object.assign(session, sessionValues)
  if (params !== undefined) session.screenParams = params
  if (target !== 'content') {
    // Replacing the whole window closes the current screen, too.
    document.isLeaving = true
    const frame = target === 'window' ? window.parent : window
    frame.location.replace(screenUrl(name))
    return
  }
  const frame = findContentFrame()
  if (!frame?.contentWindow) {
    // Open the shell, which then shows this screen in its content frame.
    session.contentScreen = name
    openNow('HomeAplication', { target: 'window' })
    return
  }
  // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
  if (frame.contentDocument) {
    // If the user taps again because the screen loads slowly, opening it again would only prolong the wait. But if another
    // screen is about to replace it, this tap has to cancel that.
    if (isLoadingScreen(frame.contentWindow, name) && !frame.contentDocument.isLeaving) return
    frame.contentDocument.isLeaving = true
  }
  beginReplacing(displayed, isReturning)
  frame.contentWindow.location.replace(screenUrl(name))
}

/** Opens a screen whose name was stored or sent by a server. Returns false if there is no such screen. */
export const openScreenIfExists = (name: string, options?: OpenOptions): boolean => {
  const screen = toScreenName(name)
  if (screen) openScreen(screen, options)
  return screen !== undefined
}

/** Replaces the whole app with a screen. Until this screen opens, all responses are ignored. */
export const replaceAppWithScreen = (name: ScreenName, delayMs: number): void => {
  if (isAppLeaving()) return
  window.parent.isLeaving = true
  // Both the timer and its function belong to the shell's window, so they still work after the current frame has closed.
  const app = window.parent
  app.setTimeout(app.location.replace.bind(app.location), delayMs, screenUrl(name))
}

/**
 * Runs what the app does by itself, for example after a change was saved. If the user has just tapped something that opens
 * another screen, that screen opens instead.
 */
export const runUnlessScreenOpens = (action: () => void): void => {
  const waitMs = tappedScreenOpensAt - performance.now()
  if (waitMs > 0) setTimeout(runUnlessScreenOpens, waitMs, action)
  else if (!isAnotherScreenOpening()) action()
}

// ---- Reloading the current screen ----

/** Reloads the current screen, unless another screen is replacing it. */
export const reloadScreen = (delayMs?: number): void => {
  if (delayMs === undefined) reloadNow()
  else setTimeout(reloadNow, delayMs)
}

const reloadNow = () =>
  runUnlessScreenOpens(() => {
    document.isLeaving = true
    window.location.reload()
  })

/** Reloads the screen because some of its files couldn't be loaded. Waits longer after each failure, up to a minute. */
export const reloadWithBackoff = (): void => {
  // The browser's history keeps this number when the screen is reloaded.
  const failures = Number(history.state?.failures) || 0
  history.replaceState({ failures: failures + 1 }, '')
  reloadScreen(Math.min(1000 * 2 ** failures, 60_000))
}

/** For what the screen can't do without, such as a script. If it can't be loaded, reloads the screen, and never resolves. */
export const loadOrReloadScreen = <T>(loading: Promise<T>): Promise<T> =>
  loading.catch(() => {
    reloadWithBackoff()
    return waitUntilScreenCloses()
  })

// ---- Whether a screen is loading or leaving ----

declare global {
  interface Window {
    /** The parameters of the screen, for example the id of its item. `screen.ts` sets them while the screen is loading. */
    paramsWhileLoading?: string
    /** Whether a screen is about to replace the whole app. Set on the shell, or on a screen outside the shell. */
    isLeaving?: boolean
  }
  interface Document {
    /** Whether another screen is about to replace this one. */
    isLeaving?: boolean
  }
}

/** After this time, another tap does load the screen again. */
const patienceMs = 15_000

/** Whether the screen `name` is still loading in the frame, with the current parameters. */
const isLoadingScreen = (frame: Window, name: ScreenName) => {
  const msSinceOpening = frame.performance.now()
  const isSameScreen = frame.location.search === `?${name}` && frame.paramsWhileLoading === session.screenParams
  return isSameScreen && msSinceOpening < patienceMs
}

const isAppLeaving = () => window.parent.isLeaving === true

/** Whether another screen is about to replace the current screen or the whole app. Responses must then be ignored. */
export const isAnotherScreenOpening = (): boolean => document.isLeaving === true || isAppLeaving()
