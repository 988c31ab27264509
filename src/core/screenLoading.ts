// Tells the shell's frames which screen is loading, so that an impatient second tap doesn't load it again.
import { session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'

interface LoadingWindow extends Window {
  /** The parameters of the screen. Undefined once the screen has loaded. */
  paramsWhileLoading?: string
}

/** After this time, another tap does load the screen again. */
const patienceMs = 15_000

export const markScreenAsLoading = () => Object.assign(window, { paramsWhileLoading: session.screenParams })
export const markScreenAsLoaded = () => Object.assign(window, { paramsWhileLoading: undefined })

/** Whether the screen `name` is loading in the frame, and the user hasn't selected another item for it. */
export const isLoadingScreen = (frame: LoadingWindow, name: ScreenName): boolean =>
  frame.location.search === `?${name}` &&
  frame.paramsWhileLoading === session.screenParams &&
  frame.performance.now() < patienceMs
