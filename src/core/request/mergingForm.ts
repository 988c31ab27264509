// Merges the user's changes to a form with what colleagues have saved in the meantime.
import { outcomes, type WriteOutcome } from '../wire/codec'

/** The values of a form, by name. Lists of strings are merged item by item, and all other values as a whole. */
type FormValues = Record<string, unknown>

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)
const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/** A change from `before` to `after`, and the `current` value to which this change is applied. */
interface Merge<T> {
  current: T
  before: T
  after: T
}

/** Removes from the current list what the change has removed, and adds what the change has added. */
const mergeLists = ({ current, before, after }: Merge<string[]>) => {
  const removed = before.filter(item => !after.includes(item))
  const added = after.filter(item => !before.includes(item))
  const remaining = current.filter(item => !removed.includes(item))
  const missing = added.filter(item => !current.includes(item))
  return [...remaining, ...missing]
}

/** Applies a change to a single value of the form. If the change doesn't concern this value, the current value stays. */
const mergeValue = ({ current, before, after }: Merge<unknown>) => {
  if (isSame(before, after)) return current
  const hasOtherChange = !isSame(before, current)
  const areLists = isStringList(current) && isStringList(before) && isStringList(after)
  // If somebody else has changed the same list, combine both changes.
  return hasOtherChange && areLists ? mergeLists({ current, before, after }) : after
}

/**
 * Applies a change to the current values of a form, and returns the result. Only replaces the values that differ between
 * `before` and `after`.
 */
export const threeWayMerge = <T extends FormValues>({ current, before, after }: Merge<T>): T =>
  Object.fromEntries(
    Object.keys(after).map(name => [
      name,
      mergeValue({ current: current[name], before: before[name], after: after[name] }),
    ]),
  ) as T

/**
 * Returns the values to save, or 'alreadySaved' if the servers already have them. Called before each attempt.
 * `mayBeSaved` is true if the servers may have saved the values of an earlier attempt.
 */
type GetMergedValues<Values> = (mayBeSaved: boolean) => Promise<Values | 'alreadySaved'>

interface FormOptions<T> {
  /** Fetches the servers' current values, in the same structure as the result of `getFormValues`. */
  fetchStoredValues: () => Promise<T>
  /**
   * Returns the object with the displayed values. Saving updates this object, so it must not be a copy, unless the
   * screen closes after saving.
   */
  getFormValues: () => T
}

/**
 * Returns functions for a form that several users can edit at the same time. `save` only replaces the values that this
 * user has edited, so that colleagues' changes to other values are kept.
 */
export const createEditMerger = <T extends FormValues>({ fetchStoredValues, getFormValues }: FormOptions<T>) => {
  /**
   * The servers' values when the form was loaded or last saved. Stored as JSON, because the form changes the object.
   */
  let baseline: string
  /** The last attempt to save: the form's values (as JSON), the servers' values, and the result of merging them. */
  let lastAttempt: { formValues: string; stored: T; merged: T }

  /** Remembers the servers' values. The form is later compared with them to find out what the user has changed. */
  const setBaseline = (stored: T) => {
    baseline = JSON.stringify(stored)
  }

  /** Merges the user's changes into the servers' values. Only used if no earlier attempt may have saved these changes. */
  const mergeFirst = (stored: T) =>
    threeWayMerge({ current: stored, before: JSON.parse(baseline), after: getFormValues() })

  /** Merges the changes again after an attempt that may have saved them. */
  const mergeAgain = (stored: T) => {
    // Start from the values that the last attempt may have saved, and add what colleagues have changed since.
    const withServerChanges = threeWayMerge({
      current: lastAttempt.merged,
      before: lastAttempt.stored,
      after: stored,
    })
    // Then add what the user has changed since.
    return threeWayMerge({
      current: withServerChanges,
      before: JSON.parse(lastAttempt.formValues),
      after: getFormValues(),
    })
  }

  /**
   * Fetches the servers' current values, and merges the user's changes into them. Returns 'alreadySaved' if the servers
   * already have all the changes.
   */
  const fetchAndMerge = async (mayBeSaved: boolean) => {
    const stored = await fetchStoredValues()
    const merged = mayBeSaved ? mergeAgain(stored) : mergeFirst(stored)
    lastAttempt = { formValues: JSON.stringify(getFormValues()), stored, merged }
    return isSame(stored, merged) ? 'alreadySaved' : merged
  }

  return {
    setBaseline,
    /**
     * Saves the user's changes. The form then shows what was saved, including changes by colleagues. `send` has to call
     * `getValues` before each attempt. If that returns 'alreadySaved', there is nothing to send.
     */
    save: async <Values>(
      toRequestValues: (merged: T) => Values,
      send: (getValues: GetMergedValues<Values>) => Promise<{ outcome: WriteOutcome }>,
    ) => {
      const { outcome } = await send(async mayBeSaved => {
        const merged = await fetchAndMerge(mayBeSaved)
        return merged === 'alreadySaved' ? merged : toRequestValues(merged)
      })
      if (outcome === outcomes.done) {
        Object.assign(getFormValues(), lastAttempt.merged)
        setBaseline(getFormValues())
      }
      return outcome
    },
  }
}
