import { reopen } from '../core/navigation'

/** Starts the screen over once its message was read, unless the person has gone on to something else there. */
export const reopenAfter = (message: string, time: number) =>
  setTimeout(() => document.getElementById(message) && reopen(), time)
