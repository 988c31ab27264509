import { reopen } from '../core/navigation'

/** By the time of an answer people may have gone on to another part of the screen, or have handed the phone on. */
export const isStillShown = (part: string) => document.getElementById(part) !== null

/** Starts the screen over once its message was read, unless the person has gone on to something else there. */
export const reopenAfterMessage = (message: string, time: number) =>
  setTimeout(() => isStillShown(message) && reopen(), time)
