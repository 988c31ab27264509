// Merges the user's changes to a form with what colleagues have saved in the meantime.
import { outcomes, type WriteOutcome } from '../wire/codec'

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
  const isRemoved = (item: string) => before.includes(item) && !after.includes(item)
  const isMissing = (item: string) => !before.includes(item) && !current.includes(item)
  return [...current.filter(item => !isRemoved(item)), ...after.filter(isMissing)]
}

const mergeValue = ({ current, before, after }: Merge<unknown>) => {
  if (isSame(before, after)) return current
  const hasOtherChange = !isSame(before, current)
  const areLists = isStringList(current) && isStringList(before) && isStringList(after)
  // If somebody else has changed the same list, combine both changes.
  return hasOtherChange && areLists ? mergeLists({ current, before, after }) : after
}

/** Applies a change to a form's current values. Only replaces the values that differ between `before` and `after`. */
export const threeWayMerge = <T extends Record<string, unknown>>({ current, before, after }: Merge<T>): T =>
  Object.fromEntries(
    Object.keys(after).map(name => [
      name,
      mergeValue({ current: current[name], before: before[name], after: after[name] }),
    ]),
  ) as T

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
export const createEditMerger = <T extends Record<string, unknown>>({
  fetchStoredValues,
  getFormValues,
}: FormOptions<T>) => {
  /** The servers' values when the form was loaded or last saved. As JSON, because the form changes the object. */
  let baseline: string
  /** The last attempt to save: the form's values (as JSON), the servers' values, and the result of merging them. */
  let lastAttempt: { formValues: string; stored: T; merged: T }

  /** Must be called before the first save, which compares the form with these values to see what the user has changed. */
  const setBaseline = (stored: T) => {
    baseline = JSON.stringify(stored)
  }

  /**
   * Adds colleagues' changes to the values that the last attempt may have saved. If the user has changed a price from 1
   * to 2, for example, and the servers still have 1, returns 2, which is then sent again. If they have 3, a colleague has
   * changed the price since, so returns 3.
   */
  const addLaterChanges = (stored: T) =>
    threeWayMerge({ current: lastAttempt.merged, before: lastAttempt.stored, after: stored })

  /** Merges the user's changes into the servers' current values. `mayBeSaved` is only true after an earlier attempt. */
  const fetchAndMerge = async (mayBeSaved: boolean) => {
    const stored = await fetchStoredValues()
    const current = mayBeSaved ? addLaterChanges(stored) : stored
    const before = JSON.parse(mayBeSaved ? lastAttempt.formValues : baseline)
    const formValues = getFormValues()
    const merged = threeWayMerge({ current, before, after: formValues })
    lastAttempt = { formValues: JSON.stringify(formValues), stored, merged }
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
