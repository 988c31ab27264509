// Opens screens. Every screen is a separate page, so its timers and variables end when another screen replaces it. If
// several screens are to open within a moment:
//
// - Opening a screen cancels the action of the previous tap, or the screen that it was about to open in the content frame.
// - Reloading the current screen waits for the screen that a tap is about to open, and gives way to it.
// - After `replaceAppWithScreen`, no other screen opens.
import {
  findContentFrame,
  isAnotherScreenOpening,
  isAppLeaving,
  isScreenLeaving,
  markAppAsLeaving,
  markScreenAsLeaving,
} from './frames'
import { isLoadingScreen } from './screenLoading'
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
}

/** How long a tapped control looks pressed before its action runs or the next screen opens. */
export const pressEffectMs = 400

/**
 * The delay before the app opens another screen by itself, for example because the user isn't allowed to see the
 * current screen.
 */
export const redirectDelayMs = 100

export const screenUrl = (name: ScreenName): string => `/?${name}`

/**
 * Returns a promise that never resolves. Code that awaits it stops there, so it doesn't change the current screen
 * before the next one opens.
 */
export const waitUntilScreenCloses = (): Promise<never> => new Promise<never>(() => {})

// ---- Opening a screen ----

const openInContentFrame = (name: ScreenName) => {
  const frame = findContentFrame()
  if (!frame?.contentWindow) {
    // Open the shell, which then shows this screen in its content frame.
    session.contentScreen = name
    openNow('HomeAplication', 'window')
    return
  }
  // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
  if (frame.contentDocument) {
    // If the user taps again because the screen loads slowly, opening it again would only prolong the wait. But if another
    // screen is about to replace it, this tap has to cancel that.
    if (isLoadingScreen(frame.contentWindow, name) && !isScreenLeaving(frame.contentDocument)) return
    markScreenAsLeaving(frame.contentDocument)
  }
  frame.contentWindow.location.replace(screenUrl(name))
}

const openNow = (name: ScreenName, target: TargetFrame) => {
  if (isAppLeaving()) return
  if (target === 'content') {
    openInContentFrame(name)
    return
  }
  // Replacing the whole window closes the current screen, too.
  markScreenAsLeaving()
  const frame = target === 'window' ? window.parent : window
  frame.location.replace(screenUrl(name))
}

/** The timer that runs the action of the last tap. */
let pendingAction: ReturnType<typeof setTimeout>

/** Reloading the screen earlier would cancel the user's last tap, which is about to open another screen. */
let earliestReloadTime = 0

/** Called for each tap, so that only the last one counts. */
export const cancelPendingNavigation = (): void => clearTimeout(pendingAction)

export const openScreen = (name: ScreenName, { target = 'here', delayMs }: OpenOptions = {}): void => {
  cancelPendingNavigation()
  if (delayMs === undefined) {
    openNow(name, target)
    return
  }
  const timer = setTimeout(openNow, delayMs, name, target)
  // Another tap can still cancel the opening of a screen in the shell's content frame.
  if (target === 'content') pendingAction = timer
  // The app often opens a screen with the target `here` by itself, so there is no tap that a reload could cancel.
  if (target !== 'here') earliestReloadTime = performance.now() + delayMs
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
  markAppAsLeaving()
  // Both the timer and its function belong to the shell's window, so they still work after the current frame has
  // closed.
  const app = window.parent
  app.setTimeout(app.location.replace.bind(app.location), delayMs, screenUrl(name))
}

/** Runs the action of a tap after the press effect, unless the user taps something else during this time. */
export const runWhenPressEffectEnds = (action: () => void): void => {
  pendingAction = setTimeout(action, pressEffectMs)
}

// ---- Reloading the current screen ----

const reloadNow = () => {
  const waitMs = earliestReloadTime - performance.now()
  if (waitMs > 0) {
    setTimeout(reloadNow, waitMs)
    return
  }
  if (isAnotherScreenOpening()) return
  markScreenAsLeaving()
  window.location.reload()
}

/** Reloads the current screen, unless another screen is replacing it. */
export const reloadScreen = (delayMs?: number): void => {
  if (delayMs === undefined) reloadNow()
  else setTimeout(reloadNow, delayMs)
}

/** Reloads the screen because some of its files couldn't be loaded. Waits longer after each failure, up to a minute. */
export const reloadWithBackoff = (): void => {
  // The browser's history keeps this number when the screen is reloaded.
  const failures = Number(history.state?.failures) || 0
  history.replaceState({ failures: failures + 1 }, '')
  reloadScreen(Math.min(1000 * 2 ** failures, 60_000))
}
