// The parameters that one screen stores for the next one: their kind, then values such as the id of an item.
import type { Guard } from './screen'
import { session } from './storage/stores'

export const setScreenParams = (kind: string, ...values: string[]) => {
  session.screenParams = [kind, ...values].join('<@@>')
}

/** Returns the values without their kind. */
export const readScreenParams = () => session.screenParams.split('<@@>').slice(1)

/** Identifies the item that the screen is about, so that unsaved input is only restored for the same item. */
export let currentItemKey = ''

/** Sets `currentItemKey` to the kind and the first value of the parameters, which is usually the item's id. */
export const setCurrentItemKey = (screenParams: string) => {
  // Some screens separate the parameters by `<@>` instead of `<@@>`.
  currentItemKey = screenParams.split(/<@@?>/, 2).join()
}

/**
 * Returns a guard that only lets a screen open if its parameters are of one of these kinds. Otherwise, the guard clears
 * the parameters and calls `openOtherScreen`.
 */
export const requireScreenParams =
  (kinds: readonly string[], openOtherScreen: () => void): Guard =>
  () => {
    const [kind = ''] = session.screenParams.split(/<@@?>/, 1)
    if (kinds.includes(kind)) {
      setCurrentItemKey(session.screenParams)
      return true
    }
    session.screenParams = ''
    openOtherScreen()
    return false
  }
