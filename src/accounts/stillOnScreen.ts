import { reloadScreen } from '../core/navigation'

/** Checked after a request, because the user may have opened another part of the screen meanwhile. */
export const pageHasElement = (id: string): boolean => document.getElementById(id) !== null

export const reloadIfElementRemains = (id: string, delayMs: number): void => {
  setTimeout(() => {
    if (pageHasElement(id)) reloadScreen()
  }, delayMs)
}
