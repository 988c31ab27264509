// Shows on a button or switch whether its action is in progress, done, refused or failed. Only one action can run at a
// time, because it may open another screen at the end, which would abort any other.
import { resolveIfUserStays } from '../request/prepareValues'
import type { WriteOutcome } from '../wire/codec'
import { findBusyControl } from './busyControl'
import { noStateIcon, type StateIconKind, type StateIconOptions, showRequestStateIcon } from './stateIcons'

export const errorOutcome = 'error'
/** Each outcome except `nothingToDo` is also the name of a state icon. */
export type Outcome = WriteOutcome | typeof errorOutcome

/** Returns undefined if there is no outcome to display, for example because the user has to correct a field first. */
export type Action = () => Promise<Outcome | undefined>

const showStateIcon = (control: Element, kind: StateIconKind, options?: StateIconOptions) =>
  showRequestStateIcon(control.querySelector('.state') as Element, kind, options)

const runAction = async (action: Action) => {
  try {
    return await action()
  } catch (error) {
    // The control shows the error, but the browser still has to log it, as it does with unhandled rejections.
    void Promise.reject(error)
    return errorOutcome
  }
}

const outcomeDisplayMs = 500

/**
 * Runs an action when the user taps its control, and shows the outcome. Then calls `onEnd`, which either opens another
 * screen, or calls `endBusyState` so that the user can tap the control again.
 */
export const tapHandlerWithStatus =
  (
    action: Action,
    iconOptions: StateIconOptions,
    onEnd: (outcome: Outcome | undefined, endBusyState: () => void) => void,
  ) =>
  async ({ currentTarget }: Event): Promise<void> => {
    if (findBusyControl()) return
    const control = currentTarget as Element
    const endBusyState = () => {
      control.setAttribute('aria-busy', 'false')
      showStateIcon(control, noStateIcon)
    }
    control.setAttribute('aria-busy', 'true')
    showStateIcon(control, 'busy', iconOptions)
    const outcome = await runAction(action)
    if (outcome) {
      showStateIcon(control, outcome, iconOptions)
      await new Promise(resolve => setTimeout(resolve, outcomeDisplayMs))
      // Stops here if another screen is opening, for example because the user has tapped a notification.
      await resolveIfUserStays(outcome)
    }
    onEnd(outcome, endBusyState)
  }
