// Saves a form that several users can edit at the same time. If the user changes a price while a colleague changes the phone
// number, for example, both changes are kept.
import { toComparableText } from '../formats/strings'
import type { ValuesOf, WriteOutcome } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { changeOutcome } from './checkResponse'
import { type RequestOptions, sendRequest } from './sendRequest'

interface EditedForm<V extends Verb, Values> {
  /** The values that the form had before the user edited it. */
  loadedValues: Values
  /** Called before each attempt, because a phone's keyboard can still change a field while the form is being saved. */
  getEditedValues: () => Values
  /** Fetches the servers' current values. If this fails, another screen opens, and nothing is saved. */
  fetchStoredValues: () => Promise<Values>
  toRequestValues: (mergedValues: Values) => ValuesOf<V['requestFields']>
  options?: RequestOptions<ResponseOf<V>>
}

/**
 * Applies the user's changes to the servers' current values, and sends the result, unless the servers already have it. Returns
 * the result, too, because it may contain colleagues' changes that the form doesn't show yet.
 */
export const mergeAndSave = async <V extends Verb, Values extends Record<string, unknown>>(
  verb: V,
  { loadedValues, getEditedValues, fetchStoredValues, toRequestValues, options }: EditedForm<V, Values>,
): Promise<{ outcome: WriteOutcome; mergedValues: Values }> => {
  let lastAttempt = { edited: loadedValues, stored: loadedValues, merged: loadedValues }
  /** Called before each attempt to save, because colleagues may have saved something in the meantime. */
  const mergeWithStoredValues = async (mayBeSaved: boolean) => {
    const stored = await fetchStoredValues()
    const formValues = getEditedValues()
    // Copied, because the form may change its own object. `...formValues` keeps the undefined values that JSON leaves out, such as
    // those of closed half-days.
    const edited: Values = { ...formValues, ...JSON.parse(JSON.stringify(formValues)) }
    let merged = threeWayMerge({ current: stored, before: loadedValues, after: edited })
    if (mayBeSaved) {
      // There was no response to the last attempt. If it changed a price from 1 to 2, for example:
      //
      //   the servers now have    because                        then the app
      //   1                       they received nothing          sends 2 again
      //   2                       they saved the price           sends nothing
      //   3                       a colleague has changed it     lets the user check the price, because nobody knows whether
      //                                                          the servers saved 2 before the colleague's 3
      const current = threeWayMerge({ current: lastAttempt.merged, before: lastAttempt.stored, after: stored })
      merged = threeWayMerge({ current, before: lastAttempt.edited, after: edited })
      if (hasReplacedChange({ current: merged, before: loadedValues, after: edited })) return 'unclear'
    }
    lastAttempt = { edited, stored, merged }
    return isSame(stored, merged) ? 'alreadySaved' : toRequestValues(merged)
  }
  const response = await sendRequest(verb, mergeWithStoredValues, options)
  return { outcome: changeOutcome(response) as WriteOutcome, mergedValues: lastAttempt.merged }
}

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)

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

/** Whether a colleague's value has replaced one that the user has changed. Lists contain both users' changes. */
const hasReplacedChange = <T extends Record<string, unknown>>({ current, before, after }: Merge<T>) =>
  Object.keys(after)
    .filter(name => !isSame(before[name], after[name]) && !isStringList(after[name]))
    .some(name => toComparableText(after[name]) !== toComparableText(current[name]))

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
