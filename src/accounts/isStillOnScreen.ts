import { reloadScreen } from '../core/navigation'

/** By the time of an answer people may have gone on to another part of the screen, or have handed the phone on. */
export const isStillOnScreen = (part: string) => document.getElementById(part) !== null

/** Starts the screen over once its message was read, unless the person has gone on to something else there. */
export const reopenIfOnScreen = (message: string, time: number) =>
  setTimeout(() => isStillOnScreen(message) && reloadScreen(), time)
