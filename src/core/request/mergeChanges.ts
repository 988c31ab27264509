// Merges the changes of several people who edit the same form. If the user changes a price while a colleague changes the phone
// number, for example, both changes are kept.

interface Edit<T> {
  /** The servers' current value, which a colleague may have changed since the form was loaded. */
  stored: T
  loaded: T
  edited: T
}

/** Applies the user's changes to `stored`: the values of a form, or a list of the same length, such as the days of a week. */
export const mergeChanges = <T extends object>({ stored, loaded, edited }: Edit<T>): T => {
  for (const name of Object.keys(edited) as (keyof T)[])
    stored[name] = mergeValue({ stored: stored[name], loaded: loaded[name], edited: edited[name] }) as T[keyof T]
  return stored
}

const isSame = (value: unknown, otherValue: unknown) => JSON.stringify(value) === JSON.stringify(otherValue)

/** If the user has edited a value, it replaces a colleague's as a whole, unless both are lists of texts. */
const mergeValue = ({ stored, loaded, edited }: Edit<unknown>) => {
  if (isSame(loaded, edited)) return stored
  const areLists = isStringList(stored) && isStringList(loaded) && isStringList(edited)
  return areLists && !isSame(loaded, stored) ? mergeLists({ stored, loaded, edited }) : edited
}

const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(item => typeof item === 'string')

/** If the user changes A, B to B, C while a colleague changes it to A, B, D, for example, the result is B, D, C. */
export const mergeLists = ({ stored, loaded, edited }: Edit<string[]>) => {
  const isRemoved = (item: string) => loaded.includes(item) && !edited.includes(item)
  const isAdded = (item: string) => !loaded.includes(item) && !stored.includes(item)
  return [...stored.filter(item => !isRemoved(item)), ...edited.filter(isAdded)]
}
