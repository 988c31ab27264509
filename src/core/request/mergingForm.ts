// Several users can edit an account, so saving a form applies only the user's changes to what the servers hold by then.
import { outcomes, type WriteOutcome } from '../wire/codec'

/** The values that a form saves, by name. Each is merged as a whole, but lists of strings item by item. */
type FormValues = Record<string, unknown>

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)
const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/** Applies the additions and removals between `baseline` and `edited` to the list `stored`. */
const mergeLists = (stored: string[], baseline: string[], edited: string[]) => [
  ...stored.filter(item => edited.includes(item) || !baseline.includes(item)),
  ...edited.filter(item => !baseline.includes(item) && !stored.includes(item)),
]

const mergeValue = (stored: unknown, baseline: unknown, edited: unknown) => {
  if (isSame(baseline, edited)) return stored
  if (isSame(baseline, stored)) return edited
  if (isStringList(stored) && isStringList(baseline) && isStringList(edited))
    return mergeLists(stored, baseline, edited)
  return edited
}

/** Applies the changes between `baseline` and `edited` to `stored`. */
export const threeWayMerge = <T extends FormValues>(stored: T, baseline: T, edited: T) =>
  Object.fromEntries(
    Object.keys(edited).map(name => [name, mergeValue(stored[name], baseline[name], edited[name])]),
  ) as T

/** Returns the values to save, merged again for each attempt, or undefined if the servers already have them. */
type GetMergedValues<Values> = (mayBeDone: boolean) => Promise<Values | undefined>

interface FormOptions<T> {
  /** Fetches the values that the servers have now, in the same structure as `getFormValues` returns them. */
  fetchStored: () => Promise<T>
  /** Returns the displayed record itself, because a save updates it. A copy will do if the screen then closes. */
  getFormValues: () => T
}

/** A form that several users can edit at the same time. */
export const mergingForm = <T extends FormValues>({ fetchStored, getFormValues }: FormOptions<T>) => {
  /** The servers' values when the form was loaded or last saved. Text, because the form changes its record. */
  let baseline: string
  /** The last attempt to save: the form's values (as text), the servers' values, and the result of merging them. */
  let lastAttempt: { formValues: string; stored: T; merged: T }

  /** Sets the stored values with which the form is compared to find the user's changes. */
  const setBaseline = (stored: T) => {
    baseline = JSON.stringify(stored)
  }

  const mergeFirst = (stored: T) => threeWayMerge(stored, JSON.parse(baseline), getFormValues())

  /** Adds to the last attempt, which may have been carried out, what has changed since then. */
  const mergeAgain = (stored: T) => {
    const withServerChanges = threeWayMerge(lastAttempt.merged, lastAttempt.stored, stored)
    return threeWayMerge(withServerChanges, JSON.parse(lastAttempt.formValues), getFormValues())
  }

  return {
    setBaseline,
    /** Saves the user's changes. The form then shows what was saved, including changes by colleagues. */
    save: async <Values>(
      toRequestValues: (merged: T) => Values,
      send: (getValues: GetMergedValues<Values>) => Promise<{ outcome: WriteOutcome }>,
    ) => {
      const { outcome } = await send(async mayBeDone => {
        const stored = await fetchStored()
        const merged = mayBeDone ? mergeAgain(stored) : mergeFirst(stored)
        lastAttempt = { formValues: JSON.stringify(getFormValues()), stored, merged }
        return isSame(stored, merged) ? undefined : toRequestValues(merged)
      })
      if (outcome === outcomes.done) {
        Object.assign(getFormValues(), lastAttempt.merged)
        setBaseline(getFormValues())
      }
      return outcome
    },
  }
}
