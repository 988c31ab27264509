/** Reads a table by a key that comes from a server or a store. Ignores what every object has, such as `constructor`. */
export const lookUp = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined
