// Every screen is a document of its own, so opening one ends the other with its timers and its state.
import { persistent, session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'
import { screenOf } from './wire/screenOf'

/** Where a screen opens: in place of the calling one, of the whole app, or of the shell's content. */
export type TargetFrame = 'here' | 'window' | 'content'

interface Options {
  in?: TargetFrame
  /** Milliseconds until the change. */
  after?: number
}

/** The whole app's window: the shell around its frames, or the screen itself. */
const app = () => window.parent as Window & { isLeaving?: boolean }

let leaving = false

/** True once the screen, or the whole app, is on its way out: nothing that arrives from now on may act. */
export const isLeaving = () => leaving || app().isLeaving === true

export const isFramed = () => window.parent !== window

/** The shell's content frame, from the shell itself or from one of its frames. */
export const contentFrame = () =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | undefined | null

export const screenUrl = (name: ScreenName) => `/?${name}`

/** Marks that a screen is on its way, and what it is about. */
export const markLoading = (about: string) => Object.assign(window, { loading: about })
export const markLoaded = () => Object.assign(window, { loading: undefined })

/** Whoever taps again because nothing comes yet would have it begin anew. After a while that is what they want. */
const isLoading = (screen: Window & { loading?: string }, name: ScreenName) =>
  screen.location.search === screenUrl(name).slice(1) &&
  screen.loading === session.screenParams &&
  screen.performance.now() < 15_000

const go = (name: ScreenName, where: TargetFrame) => {
  if (app().isLeaving) return
  const frame = where === 'content' ? contentFrame()?.contentWindow : undefined
  if (frame && !leaving && isLoading(frame, name)) return
  if (where === 'content' && !frame) {
    // Without the shell there is no content frame yet: the shell opens the screen that it finds recorded.
    session.contentScreen = name
    return go('HomeAplication', 'window')
  }
  const target = frame ?? (where === 'window' ? window.parent : window)
  if (target === window || target === window.parent) leaving = true
  target.location.replace(screenUrl(name))
}

let next: ReturnType<typeof setTimeout>
/** When the shell leads on to what was tapped last. Elsewhere some screens only leave by themselves, after a while. */
let opensAt = 0

/** Whoever taps something else before the shell's content changes means that. */
export const cancelNavigation = () => clearTimeout(next)

export const openScreen = (name: ScreenName, { in: where = 'here', after }: Options = {}) => {
  cancelNavigation()
  if (after === undefined) return go(name, where)
  const timer = setTimeout(go, after, name, where)
  if (where === 'content') next = timer
  if (where !== 'here') opensAt = performance.now() + after
}

/** Takes the whole app to a screen. Until it opens, nothing else in any frame acts or leads elsewhere. */
export const redirectApp = (name: ScreenName, after: number) => {
  if (app().isLeaving) return
  app().isLeaving = true
  // The timer is the app's, down to the function: one of a frame would end with the frame.
  const { location } = app()
  app().setTimeout(location.replace.bind(location), after, screenUrl(name))
}

/**
 * A server's word may be anything, also a script: only pages, and what belongs to the app, are addresses. The browser
 * itself says what a word means, as it would for a tap.
 */
export const isWebAddress = (word: string) => {
  const link = document.createElement('a')
  link.href = word
  return /^https?:$/.test(link.protocol)
}

/** Opens a screen that a store or a server names; false when the app has no such screen. */
export const openScreenByName = (name: string, options?: Options) => {
  const screen = screenOf(name)
  if (screen) openScreen(screen, options)
  return screen !== undefined
}

/** For a request that ends in another screen: whoever waits for it, like the loading overlay, waits until that opens. */
export const waitForNextScreen = () => new Promise<never>(() => {})

/** Loads the calling screen anew. */
export const reloadScreen = (after?: number) => {
  const reload = () => {
    // Whoever has tapped on meanwhile is led there.
    const pause = opensAt - performance.now()
    if (pause > 0) return void setTimeout(reload, pause)
    if (isLeaving()) return
    leaving = true
    window.location.reload()
  }
  if (after === undefined) reload()
  else setTimeout(reload, after)
}

/** Does what was tapped once that was seen, unless somebody taps something else meanwhile. */
export const runAfterTapFeedback = (then: () => void) => {
  next = setTimeout(then, 400)
}

/** Loads the calling screen anew because a part of it is missing, each time after a longer pause. */
export const reloadWithBackoff = () => {
  const failures = Number(history.state?.failures) || 0
  history.replaceState({ failures: failures + 1 }, '')
  reloadScreen(Math.min(1000 * 2 ** failures, 60_000))
}

/** Where the person was: an install step, the shell, or the start of the app. */
export const GoLastPage = () => {
  const page = screenOf(persistent.startScreen)
  const home = page === 'Home' ? screenOf(persistent.shellScreen) : undefined
  openScreen(screenOf(persistent.installScreen) ?? home ?? page ?? 'index', { after: 100 })
}
