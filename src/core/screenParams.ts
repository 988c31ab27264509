// The parameters that `openScreen` stores for the next screen. The first one says what kind of parameters follow. The others are
// values such as the id of an item.
import type { Guard } from './guards'
import { setItemFromParams } from './request/unsavedInput'
import { session } from './storage/stores'

/** Matches the separator between two parameters. Some screens write `<@>` instead of `<@@>`. */
const separator = /<@@?>/

/** Takes the place of an item's id if no item is selected. */
export const noItem = 'vide'

export const joinScreenParams = (kind: string, ...values: string[]): string => [kind, ...values].join('<@@>')

/** Returns the parameters without their kind. */
export const readScreenParams = (params = session.screenParams): string[] => params.split('<@@>').slice(1)

/** For a screen that needs parameters of one of these kinds. If there are none, calls `openOtherScreen`. */
export const requireScreenParams =
  (kinds: readonly string[], openOtherScreen: () => void): Guard =>
  () => {
    const [kind = ''] = session.screenParams.split(separator, 1)
    if (!kinds.includes(kind)) {
      // These parameters are meant for another screen, so clear them.
      session.screenParams = ''
      openOtherScreen()
      return false
    }
    setItemFromParams()
    return true
  }
