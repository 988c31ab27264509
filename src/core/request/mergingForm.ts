// Merges the user's changes to a form with what colleagues have saved in the meantime.
import { outcomes, type WriteOutcome } from '../wire/codec'

/** The values of a form, by name. Lists of strings are merged item by item, and all other values as a whole. */
type FormValues = Record<string, unknown>

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)
const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/**
 * Merges the user's changes to a list with those of a colleague. The user has changed the list from `baseline` to
 * `edited`, and the colleague from `baseline` to `stored`.
 */
const mergeLists = (stored: string[], baseline: string[], edited: string[]) => {
  const removedByUser = baseline.filter(item => !edited.includes(item))
  const addedByUser = edited.filter(item => !baseline.includes(item))
  const remaining = stored.filter(item => !removedByUser.includes(item))
  const addedOnlyByUser = addedByUser.filter(item => !stored.includes(item))
  return [...remaining, ...addedOnlyByUser]
}

/**
 * Returns the value to save. If the user has changed it from `baseline` to `edited`, their value counts. Otherwise, the
 * servers' current value (`stored`) stays.
 */
const mergeValue = (stored: unknown, baseline: unknown, edited: unknown) => {
  const hasUserChangedIt = !isSame(baseline, edited)
  if (!hasUserChangedIt) return stored
  const hasColleagueChangedIt = !isSame(baseline, stored)
  const areLists = isStringList(stored) && isStringList(baseline) && isStringList(edited)
  // If a colleague has changed the same list, keep the user's changes and those of the colleague.
  return hasColleagueChangedIt && areLists ? mergeLists(stored, baseline, edited) : edited
}

/**
 * Applies the user's changes to the servers' current values. `baseline` contains the values that the user started from,
 * `edited` those that the form has now, and `stored` those that the servers have now.
 */
export const threeWayMerge = <T extends FormValues>(stored: T, baseline: T, edited: T): T =>
  Object.fromEntries(
    Object.keys(edited).map(name => [name, mergeValue(stored[name], baseline[name], edited[name])]),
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
  const mergeFirst = (stored: T) => threeWayMerge(stored, JSON.parse(baseline), getFormValues())

  /** Merges the changes again after an attempt that may have saved them. */
  const mergeAgain = (stored: T) => {
    // Start from the values that the last attempt may have saved, and add what colleagues have changed since.
    const withServerChanges = threeWayMerge(lastAttempt.merged, lastAttempt.stored, stored)
    // Then add what the user has changed since.
    return threeWayMerge(withServerChanges, JSON.parse(lastAttempt.formValues), getFormValues())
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
