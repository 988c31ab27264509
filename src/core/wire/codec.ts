// Codecs convert values to text and back. They define the formats of requests, responses and stored values.

export interface Codec<T> {
  read(text: string): T
  write(value: T): string
}

export type Decoded<F> = F extends Codec<infer T> ? T : never

// biome-ignore lint/suspicious/noExplicitAny: a field may hold a value of any type
export type Fields = Record<string, Codec<any>>
/** The names of the fields whose value may be undefined. They can be left out when writing a record. */
type OptionalNames<F extends Fields> = { [Name in keyof F]: undefined extends Decoded<F[Name]> ? Name : never }[keyof F]
export type ValuesOf<F extends Fields> = { [Name in Exclude<keyof F, OptionalNames<F>>]: Decoded<F[Name]> } & {
  [Name in OptionalNames<F>]?: Decoded<F[Name]>
}

/**
 * Inserts a space into separators such as `<@>` that a user has typed. Otherwise, they would shift the fields after the
 * text.
 */
export const escapeSeparators = (text: string): string => text.replace(/<(?=[@_-]+>)/g, '< ').replace(/@(?=_+@)/g, '@ ')

/** Decodes a percent-encoded text. Returns it unchanged if the encoding is broken. */
export const safeDecodeUri = (text: string): string => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Writes a missing value as '', never as "undefined". */
const toText = (value: unknown) => String(value ?? '')

/** A text without fields of its own. Separators in it are escaped. */
export const text: Codec<string> = { read: text => text, write: value => escapeSeparators(toText(value)) }

/** A text that may contain fields, which is written unchanged. */
export const rawText: Codec<string> = { read: text => text, write: value => value }

/** A text that is percent-encoded. */
export const uriEncodedText: Codec<string> = {
  read: value => safeDecodeUri(textOrVide.read(value)),
  write: value => encodeURIComponent(toText(value)),
}

/** "y" or "n". */
export const yesNo: Codec<boolean> = { read: text => text === 'y', write: value => (value ? 'y' : 'n') }

/** A number. An invalid one is read as 0. */
export const count: Codec<number> = { read: text => Number(text) || 0, write: toText }

/** A text that is written as "vide" if it is empty. */
export const textOrVide: Codec<string> = {
  read: value => (value === 'vide' ? '' : value),
  write: value => text.write(value) || 'vide',
}

/** A text that may be empty. Reads "vide" as '' as well, because some servers send it, but writes ''. */
export const optionalText: Codec<string> = { read: textOrVide.read, write: text.write }

/** An object whose fields are all texts. It's written as one text, and missing fields are read as ''. */
export function separatedFields<Name extends string>(separator: string, ...names: Name[]): Codec<Record<Name, string>>
/** An object with a codec for each field. */
export function separatedFields<F extends Fields>(separator: string, fields: F): Codec<ValuesOf<F>>
/**
 * Returns the codec for an object that is written as a text: its fields in this order, with a separator between them.
 * The fields are either names, if all values are texts, or an object with a codec for each name.
 */
export function separatedFields(
  separator: string,
  firstNameOrFields: string | Fields,
  ...otherNames: string[]
): Codec<ValuesOf<Fields>> {
  const fields =
    typeof firstNameOrFields === 'string'
      ? [firstNameOrFields, ...otherNames].map(name => [name, text] as const)
      : Object.entries(firstNameOrFields)
  return {
    read: joined => {
      const parts = joined.split(separator)
      // A loop without callbacks, for speed: the app reads hundreds of rows at once.
      const values: ValuesOf<Fields> = {}
      for (let index = 0; index < fields.length; index++) {
        const [name, codec] = fields[index] as (typeof fields)[number]
        values[name] = codec.read(parts[index] ?? '')
      }
      return values
    },
    write: values => fields.map(([name, codec]) => codec.write(values[name])).join(separator),
  }
}

/** A list with this separator. An empty list is written as the word `emptyList`. */
export const list = <T>(separator: string, item: Codec<T>, emptyList = 'vide'): Codec<T[]> => ({
  read: joined => (joined === '' || joined === emptyList ? [] : joined.split(separator).map(item.read)),
  write: values => values.map(item.write).join(separator) || emptyList,
})

/**
 * Reads a row as a function that decodes it. This saves time in long lists, because the user sees only a part of the
 * rows.
 */
export const lazyCodec = <T>(item: Codec<T>): Codec<() => T> => ({
  read: text => () => item.read(text),
  write: row => item.write(row()),
})

/** A value that may be missing. It is then written as "vide". */
export const optional = <T>(codec: Codec<T>): Codec<T | undefined> => ({
  read: text => (text === '' || text === 'vide' ? undefined : codec.read(text)),
  write: value => (value === undefined ? 'vide' : codec.write(value)),
})

/** One page of a long list. After the last page, the servers send "stop" or an empty list. */
export const pageOfLongList = <T>(item: Codec<T>): Codec<T[]> => {
  const rows = list('<__>', item)
  return { read: joined => (joined === 'stop' ? [] : rows.read(joined)), write: rows.write }
}

/**
 * How a request to change something can end. `nothingToDo` means, for example, that the item had been deleted before.
 */
export const outcomes = { done: 'on', refused: 'off', nothingToDo: 'vide' } as const
export type WriteOutcome = (typeof outcomes)[keyof typeof outcomes]

/** Reads a missing outcome as "nothing to do", and an unknown one as "refused". */
export const writeOutcome: Codec<WriteOutcome> = {
  read: word => {
    if (word === '') return outcomes.nothingToDo
    return Object.values(outcomes).find(outcome => outcome === word) ?? outcomes.refused
  },
  write: outcome => outcome,
}
