/**
 * Returns the value in a table for a key that a server has sent or the phone has stored. Returns undefined for unknown
 * keys, even for those that every object has, such as `constructor`.
 */
export const lookUp = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined
