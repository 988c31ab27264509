// Merges the user's changes to a form with what colleagues have saved in the meantime. If the user changes a price while a
// colleague changes the phone number, for example, saving the form keeps both.
import { outcomes, type WriteOutcome } from '../wire/codec'
import { isSame, threeWayMerge } from './threeWayMerge'

/** Needed because the form changes its own object. */
const copy = <T>(values: T): T => JSON.parse(JSON.stringify(values))

interface FormOptions<T> {
  /** Fetches the servers' current values, in the same structure as the result of `getFormValues`. */
  fetchStoredValues: () => Promise<T>
  /** Returns the displayed values. Saving updates this object, so it must only be a copy if the screen then closes. */
  getFormValues: () => T
}

/**
 * Returns functions for a form that several users can edit at the same time. `save` only replaces the values that this
 * user has edited, so that colleagues' changes to other values are kept.
 */
export const createEditMerger = <T extends Record<string, unknown>>({
  fetchStoredValues,
  getFormValues,
}: FormOptions<T>) => {
  /** The servers' values when the form was loaded or last saved. */
  let baseline: T
  /** The values in the last attempt to save: those of the form, those of the servers, and both merged. */
  let lastAttempt: { formValues: T; stored: T; merged: T }

  /** Must be called before the first save, which compares the form with these values to see what the user has changed. */
  const setBaseline = (stored: T) => {
    baseline = copy(stored)
  }

  /**
   * Adds colleagues' changes to the values that the last attempt may have saved. If that attempt changed a price from 1 to
   * 2, for example, and there was no response:
   *
   *   the servers now have    because                        result
   *   1                       they received nothing          2, which is sent again
   *   2                       they saved the price           2
   *   3                       a colleague has changed it     3
   */
  const addLaterChanges = (stored: T) =>
    threeWayMerge({ current: lastAttempt.merged, before: lastAttempt.stored, after: stored })

  /** Merges the user's changes into the servers' current values. `mayBeSaved` is only true after an earlier attempt. */
  const fetchAndMerge = async (mayBeSaved: boolean) => {
    const stored = await fetchStoredValues()
    const formValues = getFormValues()
    const merged = mayBeSaved
      ? threeWayMerge({ current: addLaterChanges(stored), before: lastAttempt.formValues, after: formValues })
      : threeWayMerge({ current: stored, before: baseline, after: formValues })
    lastAttempt = { formValues: copy(formValues), stored, merged }
    return lastAttempt
  }

  return {
    setBaseline,
    /**
     * Saves the user's changes. The form then shows what was saved, including changes by colleagues. `send` is usually
     * `getValues => sendRequest(verb, getValues)`, which calls `getValues` before each attempt. If that returns
     * 'alreadySaved', there is nothing to send.
     */
    save: async <Values>(
      toRequestValues: (merged: T) => Values,
      send: (
        getValues: (mayBeSaved: boolean) => Promise<Values | 'alreadySaved'>,
      ) => Promise<{ outcome: WriteOutcome }>,
    ) => {
      const { outcome } = await send(async mayBeSaved => {
        const { stored, merged } = await fetchAndMerge(mayBeSaved)
        return isSame(stored, merged) ? 'alreadySaved' : toRequestValues(merged)
      })
      if (outcome === outcomes.done) {
        Object.assign(getFormValues(), lastAttempt.merged)
        setBaseline(getFormValues())
      }
      return outcome
    },
  }
}
