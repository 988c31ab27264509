import { reloadScreen } from '../core/navigation'

/**
 * Whether the screen still shows the element with this id. The user may have opened another part of the screen while a request
 * was running.
 */
export const pageHasElement = (id: string): boolean => document.getElementById(id) !== null

/** Reloads the screen after some time, unless the element with this id has disappeared by then. */
export const reloadIfElementRemains = (id: string, delayMs: number): void => {
  setTimeout(() => {
    if (pageHasElement(id)) reloadScreen()
  }, delayMs)
}
