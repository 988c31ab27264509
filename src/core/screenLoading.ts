// Tells the shell's frames which screen is loading, so that an impatient second tap doesn't load it again.
import { session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'

declare global {
  interface Window {
    /** The parameters of the screen, for example the id of its item, until the screen has loaded. */
    paramsWhileLoading?: string
  }
}

/** After this time, another tap does load the screen again. */
const patienceMs = 15_000

export const markScreenAsLoading = (): void => {
  window.paramsWhileLoading = session.screenParams
}

export const markScreenAsLoaded = (): void => {
  window.paramsWhileLoading = undefined
}

/** Whether the screen `name` is still loading in the frame, with the current parameters. */
export const isLoadingScreen = (frame: Window, name: ScreenName): boolean => {
  const msSinceOpening = frame.performance.now()
  const isSameScreen = frame.location.search === `?${name}` && frame.paramsWhileLoading === session.screenParams
  return isSameScreen && msSinceOpening < patienceMs
}
