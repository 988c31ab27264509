// Opens screens. Every screen is a separate page, so its timers and variables end when another screen replaces it.
import { findContentFrame } from './shell'
import { session } from './storage/stores'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

interface OpenOptions {
  /** Where the screen opens: in place of the current one (`here`, the default), of the whole window, or of the shell's content. */
  target?: 'here' | 'window' | 'content'
  /** By default, the screen opens immediately. */
  delayMs?: number
  /** What the screen is about: see `screenParams.ts`. By default, the parameters don't change. */
  params?: string
  /** Other values that the screen reads from the session storage. */
  sessionValues?: Partial<typeof session>
}

/** How long a tapped control looks pressed before its action runs or the next screen opens. */
export const pressEffectMs = 400

/** The delay before the app opens another screen by itself, for example if the user isn't allowed to see the current one. */
export const redirectDelayMs = 100

export const screenUrl = (name: ScreenName): string => `/?${name}`

// ---- Whether another screen is opening ----

declare global {
  interface Window {
    /** Whether a screen is about to replace the whole app. Set on the shell, or on a screen outside the shell. */
    isAppClosing?: boolean
  }
  interface Document {
    /** Whether another screen is about to replace this one. */
    isScreenClosing?: boolean
  }
}

const isAppClosing = () => window.parent.isAppClosing === true

/** Whether another screen is about to replace the current screen or the whole app. Responses must then be ignored. */
export const isAnotherScreenOpening = (): boolean => document.isScreenClosing === true || isAppClosing()

/** Waits for a value, and returns it. If another screen opens in the meantime, the promise never resolves. */
export const resolveIfUserStays = async <T>(value: T | Promise<T>): Promise<T> => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

/** Never resolves. Code that awaits it stops there, so it doesn't change the current screen before the next one opens. */
export const waitUntilScreenCloses = (): Promise<never> => new Promise<never>(() => {})

// ---- Opening a screen ----

/** The timer that opens the next screen, or runs the action of a tap. */
let pendingAction: ReturnType<typeof setTimeout>

/** Runs the action of a tap after the press effect, unless the user taps something else during this time. */
export const runWhenPressEffectEnds = (action: () => void): void => {
  clearTimeout(pendingAction)
  pendingAction = setTimeout(action, pressEffectMs)
}

/** Opens a screen in place of the one that an earlier tap was about to open. */
export const openScreen = (name: ScreenName, options: OpenOptions = {}): void => {
  clearTimeout(pendingAction)
  if (options.delayMs === undefined) openNow(name, options)
  else pendingAction = setTimeout(openNow, options.delayMs, name, options)
}

const openNow = (name: ScreenName, { target = 'here', params, sessionValues }: OpenOptions) => {
  if (isAppClosing()) return
  // Only store these now. If another tap had cancelled the opening, its screen would read them.
  Object.assign(session, sessionValues)
  if (params !== undefined) session.screenParams = params
  if (target !== 'content') {
    // Replacing the whole window closes the current screen, too.
    document.isScreenClosing = true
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
  if (frame.contentDocument) frame.contentDocument.isScreenClosing = true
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
  if (isAppClosing()) return
  window.parent.isAppClosing = true
  // Both the timer and its function belong to the shell's window, so they still work after the current frame has closed.
  const app = window.parent
  app.setTimeout(app.location.replace.bind(app.location), delayMs, screenUrl(name))
}

// ---- Reloading the current screen ----

/** Reloads the current screen, unless another screen is replacing it. */
export const reloadScreen = (delayMs?: number): void => {
  if (delayMs === undefined) reloadNow()
  else setTimeout(reloadNow, delayMs)
}

const reloadNow = () => {
  if (isAnotherScreenOpening()) return
  document.isScreenClosing = true
  window.location.reload()
}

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
