// The parameters that one screen stores for the next one: usually their kind, then values such as the id of an item.
import type { Guard } from './screen'
import { session } from './storage/stores'

/** Matches the separator between two parameters. Some screens write `<@>` instead of `<@@>`. */
const separator = /<@@?>/

export const setScreenParams = (kind: string, ...values: string[]): void => {
  session.screenParams = [kind, ...values].join('<@@>')
}

/** Returns the values that the previous screen has passed to this one, without their kind. */
export const readScreenParams = (): string[] => session.screenParams.split('<@@>').slice(1)

/** Identifies the item that the screen is about, so that unsaved input is only restored for the same item. */
export let currentItemKey = ''

/** Sets `currentItemKey` to the first two parameters, which are usually their kind and the item's id. */
export const setCurrentItemFromParams = (screenParams: string): void => {
  currentItemKey = screenParams.split(separator, 2).join()
}

/**
 * Returns a guard for a screen that needs parameters of one of these kinds. If the previous screen has stored others or
 * none, the guard clears them and calls `openOtherScreen`. Otherwise, it sets `currentItemKey`, by which unsaved input
 * is restored for the same item.
 */
export const requireScreenParams =
  (kinds: readonly string[], openOtherScreen: () => void): Guard =>
  () => {
    const [kind = ''] = session.screenParams.split(separator, 1)
    if (!kinds.includes(kind)) {
      session.screenParams = ''
      openOtherScreen()
      return false
    }
    setCurrentItemFromParams(session.screenParams)
    return true
  }
