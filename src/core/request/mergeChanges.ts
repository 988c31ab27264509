// Merges the changes of several people who edit the same form. If the user changes a price while a colleague changes the phone
// number, for example, both changes are kept.

interface Edit<T> {
  /** The servers' current value, which a colleague may have changed since the form was loaded. */
  stored: T
  loaded: T
  edited: T
}

/** Applies the user's changes to the stored values. */
export const mergeChanges = <T extends Record<string, unknown>>({ stored, loaded, edited }: Edit<T>): T =>
  Object.fromEntries(
    Object.keys(edited).map(name => [
      name,
      mergeValue({ stored: stored[name], loaded: loaded[name], edited: edited[name] }),
    ]),
  ) as T

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)

const mergeValue = ({ stored, loaded, edited }: Edit<unknown>) => {
  if (isSame(loaded, edited)) return stored
  const areLists = isStringList(stored) && isStringList(loaded) && isStringList(edited)
  // If a colleague has changed the same list, combine both changes.
  return areLists && !isSame(loaded, stored) ? mergeLists({ stored, loaded, edited }) : edited
}

const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/** If the user changes A, B to B, C while a colleague changes it to A, B, D, for example, the result is B, D, C. */
const mergeLists = ({ stored, loaded, edited }: Edit<string[]>) => {
  const isRemoved = (item: string) => loaded.includes(item) && !edited.includes(item)
  const isAdded = (item: string) => !loaded.includes(item) && !stored.includes(item)
  return [...stored.filter(item => !isRemoved(item)), ...edited.filter(isAdded)]
}
