// Staff share accounts. Whoever saves a form saves what they changed, on top of what the servers hold by then.
import type { WriteOutcome } from '../wire/codec'

/** What a form saves, by names: each is changed as a whole, or, when it is a list of words, word by word. */
type Saved = Record<string, unknown>

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
const isWords = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(word => typeof word === 'string')

/** What was added to a list or taken from it is added to the other one, or taken from it. */
const mergeWords = (now: string[], before: string[], mine: string[]) => [
  ...now.filter(word => mine.includes(word) || !before.includes(word)),
  ...mine.filter(word => !before.includes(word) && !now.includes(word)),
]

const mergeValue = (now: unknown, before: unknown, mine: unknown) => {
  if (same(before, mine)) return now
  if (same(before, now)) return mine
  return isWords(now) && isWords(before) && isWords(mine) ? mergeWords(now, before, mine) : mine
}

/** What turned `before` into `mine`, laid on what is there `now`. */
export const threeWayMerge = <T extends Saved>(now: T, before: T, mine: T) =>
  Object.fromEntries(Object.keys(mine).map(name => [name, mergeValue(now[name], before[name], mine[name])])) as T

/** Each attempt asks for them anew; there are none when the servers hold all of it already. */
type Needed<Values> = (again: boolean) => Promise<Values | undefined>

interface Form<T> {
  /** Asks the servers for what the form would save if nobody changed it. */
  read: () => Promise<T>
  /** What stands in it: the record that it shows, unless the screen is left after a save. */
  mine: () => T
}

/** A form that others may change at the same time. */
export const mergingForm = <T extends Saved>({ read, mine }: Form<T>) => {
  let before: string
  let sent: string
  /** What the servers held when it was sent, and what they were to hold then. */
  let now: T
  let next: T

  /** The form stands as the servers hold it. */
  const setBaseline = (stored: T) => {
    before = JSON.stringify(stored)
  }
  return {
    setBaseline,
    /** Afterwards the form shows what was saved, a colleague's part included, and begins from there. */
    save: async <Values>(
      write: (next: T) => Values,
      send: (values: Needed<Values>) => Promise<{ outcome: WriteOutcome }>,
    ) => {
      const { outcome } = await send(async again => {
        const fresh = await read()
        // Where an attempt may have been carried out, a colleague's change came after this person's, and stays.
        next = threeWayMerge(again ? threeWayMerge(next, now, fresh) : fresh, JSON.parse(again ? sent : before), mine())
        now = fresh
        sent = JSON.stringify(mine())
        return same(now, next) ? undefined : write(next)
      })
      if (outcome === 'on') {
        Object.assign(mine(), next)
        setBaseline(mine())
      }
      return outcome
    },
  }
}
