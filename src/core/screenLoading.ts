// Tells the shell's frames which screen is loading, so that an impatient second tap doesn't load it again.
import { session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'

interface LoadingWindow extends Window {
  /** The parameters of the screen that is loading. Undefined once it has loaded. */
  paramsWhileLoading?: string
}

/** After this time, another tap does load the screen again. */
const patienceMs = 15_000

export const markScreenAsLoading = (): void => {
  const screenWindow: LoadingWindow = window
  screenWindow.paramsWhileLoading = session.screenParams
}
export const markScreenAsLoaded = (): void => {
  const screenWindow: LoadingWindow = window
  screenWindow.paramsWhileLoading = undefined
}

/** Whether the screen `name` is loading in the frame, and the user hasn't selected another item for it. */
export const isLoadingScreen = (frame: LoadingWindow, name: ScreenName): boolean =>
  frame.location.search === `?${name}` &&
  frame.paramsWhileLoading === session.screenParams &&
  // The time since the frame began to load this screen.
  frame.performance.now() < patienceMs
