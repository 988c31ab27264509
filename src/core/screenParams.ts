// Passes parameters from one screen to the next. The first parameter says what kind of parameters follow. The others
// are values such as the id of an item.
import type { Guard } from './screen'
import { session } from './storage/stores'

/** Matches the separator between two parameters. Some screens write `<@>` instead of `<@@>`. */
const separator = /<@@?>/

export const setScreenParams = (kind: string, ...values: string[]): void => {
  session.screenParams = [kind, ...values].join('<@@>')
}

/**
 * Returns the parameters from the previous screen, without the first one, which only says what kind of parameters
 * follow.
 */
export const readScreenParams = (): string[] => session.screenParams.split('<@@>').slice(1)

/** Identifies the item on the screen, so that unsaved input is only restored for the same item. */
export let currentItemKey = ''

/** Sets `currentItemKey` to the first two screen parameters, because they usually identify the item. */
export const setCurrentItemFromParams = (screenParams: string): void => {
  currentItemKey = screenParams.split(separator, 2).join()
}

/** Returns the first screen parameter, which says what kind of parameters follow. */
const screenParamsKind = () => session.screenParams.split(separator, 1)[0] ?? ''

/**
 * Returns a guard for a screen that needs parameters of one of these kinds. If there are none, it calls
 * `openOtherScreen`.
 */
export const requireScreenParams =
  (kinds: readonly string[], openOtherScreen: () => void): Guard =>
  () => {
    if (!kinds.includes(screenParamsKind())) {
      // These parameters are meant for another screen, so clear them.
      session.screenParams = ''
      openOtherScreen()
      return false
    }
    // Remember which item is open, so that unsaved input is only restored for the same item.
    setCurrentItemFromParams(session.screenParams)
    return true
  }
