// Staff share accounts. Whoever saves a form saves what they changed, on top of what the servers hold by then.

/** What a form saves, by names: each is changed as a whole, or, when it is a list of words, word by word. */
type Saved = Record<string, unknown>

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
const isWords = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(word => typeof word === 'string')

/** What was added to a list or taken from it is added to the other one, or taken from it. */
const words = (now: string[], before: string[], mine: string[]) => [
  ...now.filter(word => mine.includes(word) || !before.includes(word)),
  ...mine.filter(word => !before.includes(word) && !now.includes(word)),
]

const value = (now: unknown, before: unknown, mine: unknown) => {
  if (same(before, mine)) return now
  if (same(before, now)) return mine
  return isWords(now) && isWords(before) && isWords(mine) ? words(now, before, mine) : mine
}

/** What turned `before` into `mine`, laid on what is there `now`. */
export const laidOn = <T extends Saved>(now: T, before: T, mine: T) =>
  Object.fromEntries(Object.keys(mine).map(name => [name, value(now[name], before[name], mine[name])])) as T

/** A form that others may change at the same time. `read` asks the servers for what it would save if nobody changed it. */
export const edited = <T extends Saved>(read: () => Promise<T>) => {
  let before: string
  let sent: string
  /** What the servers held when it was sent, and what they were to hold then. */
  let last: [T, T]
  return {
    /** The form stands as the servers hold it. */
    begins: (form: T) => {
      before = JSON.stringify(form)
    },
    /** What has to be saved; undefined when the servers hold it already. */
    changes: async (mine: T, again = false) => {
      const now = await read()
      // Where an attempt may have been carried out, a colleague's change came after this person's, and stays.
      const next = again
        ? laidOn(laidOn(last[1], last[0], now), JSON.parse(sent), mine)
        : laidOn(now, JSON.parse(before), mine)
      sent = JSON.stringify(mine)
      last = [now, next]
      return same(now, next) ? undefined : next
    },
    /** Whoever goes on in the form begins with what was saved. */
    goesOn: () => {
      before = sent
    },
  }
}
