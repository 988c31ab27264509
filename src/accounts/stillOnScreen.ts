import { reloadScreen } from '../core/navigation'

/**
 * Whether the screen still shows the element with this id. When a response arrives, the user may have opened another part of
 * the screen, or may have given the phone to somebody else.
 */
export const pageHasElement = (id: string): boolean => document.getElementById(id) !== null

/** Reloads the screen after some time, unless the element with this id has disappeared by then. */
export const reloadIfElementRemains = (id: string, delayMs: number): void => {
  setTimeout(() => {
    if (pageHasElement(id)) reloadScreen()
  }, delayMs)
}
