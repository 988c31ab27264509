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

/** Takes the kind and the first value. Some screens store them with `<@>` instead of `<@@>`. */
export const setCurrentItemKey = (screenParams: string) => {
  currentItemKey = screenParams.split(/<@@?>/, 2).join()
}

/** Requires parameters of one of these kinds. Otherwise, clears them and calls `openOtherScreen`. */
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
