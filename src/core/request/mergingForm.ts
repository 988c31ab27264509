// Several users can edit an account, so saving a form applies only the user's changes to what the servers hold by then.
import { outcomes, type WriteOutcome } from '../wire/codec'

/** The values that a form saves, by name. Each is merged as a whole, but lists of strings item by item. */
type Saved = Record<string, unknown>

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
const isWords = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(word => typeof word === 'string')

/** Applies the additions and removals between `before` and `mine` to the list `now`. */
const mergeWords = (now: string[], before: string[], mine: string[]) => [
  ...now.filter(word => mine.includes(word) || !before.includes(word)),
  ...mine.filter(word => !before.includes(word) && !now.includes(word)),
]

const mergeValue = (now: unknown, before: unknown, mine: unknown) => {
  if (same(before, mine)) return now
  if (same(before, now)) return mine
  return isWords(now) && isWords(before) && isWords(mine) ? mergeWords(now, before, mine) : mine
}

/** Applies the changes between `before` and `mine` to `now`. */
export const threeWayMerge = <T extends Saved>(now: T, before: T, mine: T) =>
  Object.fromEntries(Object.keys(mine).map(name => [name, mergeValue(now[name], before[name], mine[name])])) as T

/** Returns the values to save, merged again for each attempt, or undefined if the servers already have them. */
type GetMergedValues<Values> = (mayBeDone: boolean) => Promise<Values | undefined>

interface Form<T> {
  /** Fetches what the servers hold now, in the same structure as `mine`. */
  read: () => Promise<T>
  /** Returns the displayed record itself, because a save updates it. A copy will do if the screen then closes. */
  mine: () => T
}

/** A form that several users can edit at the same time. */
export const mergingForm = <T extends Saved>({ read, mine }: Form<T>) => {
  /** What the servers held when the form was loaded or last saved. Text, because the form changes its record. */
  let baseline: string
  /** What the last attempt has sent: the form's values (as text), and the result of merging them into `mergedInto`. */
  let sentForm: string
  let merged: T
  let mergedInto: T

  /** Sets the stored values with which the form is compared to find the user's changes. */
  const setBaseline = (stored: T) => {
    baseline = JSON.stringify(stored)
  }

  const mergeFirst = (stored: T) => threeWayMerge(stored, JSON.parse(baseline), mine())

  /** Adds to the last attempt, which may have been carried out, what has changed since then. */
  const mergeAgain = (stored: T) => {
    const withServerChanges = threeWayMerge(merged, mergedInto, stored)
    return threeWayMerge(withServerChanges, JSON.parse(sentForm), mine())
  }

  return {
    setBaseline,
    /** Saves the user's changes. The form then shows what was saved, including changes by colleagues. */
    save: async <Values>(
      toRequestValues: (merged: T) => Values,
      send: (getValues: GetMergedValues<Values>) => Promise<{ outcome: WriteOutcome }>,
    ) => {
      const { outcome } = await send(async mayBeDone => {
        const stored = await read()
        merged = mayBeDone ? mergeAgain(stored) : mergeFirst(stored)
        mergedInto = stored
        sentForm = JSON.stringify(mine())
        return same(stored, merged) ? undefined : toRequestValues(merged)
      })
      if (outcome === outcomes.done) {
        Object.assign(mine(), merged)
        setBaseline(mine())
      }
      return outcome
    },
  }
}
