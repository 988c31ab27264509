// Applies a change to a value that somebody else may have changed in the meantime. For example, if the user changes a list
// from A, B to B, C while a colleague changes it to A, B, D, the result is B, D, C.

export const isSame = (value: unknown, otherValue: unknown): boolean =>
  JSON.stringify(value) === JSON.stringify(otherValue)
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
  const isAdded = (item: string) => !before.includes(item) && !current.includes(item)
  return [...current.filter(item => !isRemoved(item)), ...after.filter(isAdded)]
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
