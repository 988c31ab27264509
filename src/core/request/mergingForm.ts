// Saves a form that several users can edit at the same time. If the user changes a price while a colleague changes the phone
// number, for example, saving the form keeps both. To save it, the app
//
//   1. fetches the servers' values. If this fails, another screen opens, and the app stops here
//   2. merges the user's changes with them
//   3. sends the result, unless the servers already have these values
//   4. after a failure, begins again with step 1, because colleagues may have saved something in the meantime
import { waitUntilScreenCloses } from '../navigation'
import { outcomes, type ValuesOf, type WriteOutcome } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { changeOutcome } from './checkResponse'
import { type RequestOptions, sendRequest } from './sendRequest'
import { openScreenToCheckChange } from './unconfirmedChanges'

interface FormOptions<T> {
  /** Fetches the servers' current values, in the same structure as the result of `getFormValues`. */
  fetchStoredValues: () => Promise<T>
  /** Returns the displayed values. Saving updates this object, so it must only be a copy if the screen then closes. */
  getFormValues: () => T
}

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
   *   3                       a colleague has changed it     3, and the user has to check it
   */
  const addLaterChanges = (stored: T) =>
    threeWayMerge({ current: lastAttempt.merged, before: lastAttempt.stored, after: stored })

  /** Whether a colleague's value has replaced one that the user has changed. Lists contain both users' changes. */
  const hasReplacedValue = (formValues: T, merged: T) =>
    Object.keys(formValues)
      .filter(name => !isSame(formValues[name], baseline[name]) && !isStringList(formValues[name]))
      .some(name => toComparableText(formValues[name]) !== toComparableText(merged[name]))

  /**
   * Saves the user's changes, and returns the outcome. The form then shows what was saved, including changes by colleagues.
   * `toRequestValues` returns what `verb` sends, or 'alreadySaved' if that wouldn't change anything.
   */
  const save = async <V extends Verb>(
    verb: V,
    toRequestValues: (merged: T, stored: T) => ValuesOf<V['requestFields']> | 'alreadySaved',
    options?: RequestOptions<ResponseOf<V>>,
  ): Promise<WriteOutcome> => {
    const fetchAndMerge = async (mayBeSaved: boolean) => {
      const stored = await fetchStoredValues()
      const formValues = getFormValues()
      const merged = mayBeSaved
        ? threeWayMerge({ current: addLaterChanges(stored), before: lastAttempt.formValues, after: formValues })
        : threeWayMerge({ current: stored, before: baseline, after: formValues })
      // Nobody knows whether the user's value was saved before a colleague's replaced it, so the user has to check it.
      if (mayBeSaved && hasReplacedValue(formValues, merged)) {
        openScreenToCheckChange(options?.screenToCheck)
        return waitUntilScreenCloses()
      }
      lastAttempt = { formValues: copy(formValues), stored, merged }
      return isSame(stored, merged) ? 'alreadySaved' : toRequestValues(merged, stored)
    }
    const outcome = changeOutcome(await sendRequest(verb, fetchAndMerge, options)) as WriteOutcome
    if (outcome === outcomes.done) {
      Object.assign(getFormValues(), lastAttempt.merged)
      setBaseline(getFormValues())
    }
    return outcome
  }

  return { setBaseline, save }
}

/** Needed because the form changes its own object. */
const copy = <T>(values: T): T => JSON.parse(JSON.stringify(values))

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)

/** Leaves out what the servers may store in another form, such as spaces, line breaks and quotes. */
const toComparableText = (value: unknown) =>
  JSON.stringify(value, (_name, part) => (typeof part === 'string' ? part.replace(/[^\p{L}\p{N}.,]/gu, '') : part))

// ---- Merging ----

/** A change from `before` to `after`, and the `current` value to which this change is applied. */
interface Merge<T> {
  current: T
  before: T
  after: T
}

/**
 * Applies a change to values that somebody else may have changed in the meantime. Only replaces the values that differ
 * between `before` and `after`. If the user changes a list from A, B to B, C while a colleague changes it to A, B, D, for
 * example, the result is B, D, C.
 */
export const threeWayMerge = <T extends Record<string, unknown>>({ current, before, after }: Merge<T>): T =>
  Object.fromEntries(
    Object.keys(after).map(name => [
      name,
      mergeValue({ current: current[name], before: before[name], after: after[name] }),
    ]),
  ) as T

const mergeValue = ({ current, before, after }: Merge<unknown>) => {
  if (isSame(before, after)) return current
  const hasOtherChange = !isSame(before, current)
  const areLists = isStringList(current) && isStringList(before) && isStringList(after)
  // If somebody else has changed the same list, combine both changes.
  return hasOtherChange && areLists ? mergeLists({ current, before, after }) : after
}

const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/** Removes from the current list what the change has removed, and adds what the change has added. */
const mergeLists = ({ current, before, after }: Merge<string[]>) => {
  const isRemoved = (item: string) => before.includes(item) && !after.includes(item)
  const isAdded = (item: string) => !before.includes(item) && !current.includes(item)
  return [...current.filter(item => !isRemoved(item)), ...after.filter(isAdded)]
}
