/**
 * Looks up a key that was stored or sent by a server. Returns undefined for unknown keys, including those that every
 * object has, such as `constructor`.
 */
export const lookUp = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined
