// Codecs convert values to strings and back. They define the formats of requests, responses and stored values. In many
// formats, "vide" ("empty") stands for a missing value.

export interface Codec<T> {
  read(text: string): T
  write(value: T): string
}

export type Decoded<F> = F extends Codec<infer T> ? T : never

// biome-ignore lint/suspicious/noExplicitAny: a field may hold a value of any type
export type Fields = Record<string, Codec<any>>
/** The names of the fields that may be undefined. They can be left out when writing a record. */
type OptionalNames<F extends Fields> = { [Name in keyof F]: undefined extends Decoded<F[Name]> ? Name : never }[keyof F]
export type ValuesOf<F extends Fields> = { [Name in Exclude<keyof F, OptionalNames<F>>]: Decoded<F[Name]> } & {
  [Name in OptionalNames<F>]?: Decoded<F[Name]>
}

/**
 * Inserts a space into separators such as `<@>` that a user has typed. Otherwise, they would shift the fields after
 * this value.
 */
export const escapeSeparators = (text: string): string => text.replace(/<(?=[@_-]+>)/g, '< ').replace(/@(?=_+@)/g, '@ ')

/** Returns the string unchanged if its percent-encoding is broken. */
export const safeDecodeUri = (text: string): string => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Missing values become '', not "undefined". */
const toText = (value: unknown) => String(value ?? '')

/**
 * The servers send "vide" for a missing text, which is read as ''. Separators in the text are escaped, so that they don't
 * split it into fields.
 */
export const text: Codec<string> = {
  read: text => (text === 'vide' ? '' : text),
  write: value => escapeSeparators(toText(value)),
}

/** A string that is kept as it is, for example because it consists of several fields. */
export const rawText: Codec<string> = { read: text => text, write: value => value }

export const uriEncodedText: Codec<string> = {
  read: value => safeDecodeUri(text.read(value)),
  write: value => encodeURIComponent(toText(value)),
}

/** Missing and unknown words count as false. */
export const flag = (wordForTrue: string, wordForFalse = ''): Codec<boolean> => ({
  read: text => text === wordForTrue,
  write: value => (value ? wordForTrue : wordForFalse),
})
export const yesNo = flag('y', 'n')
export const onOff = flag('ON', 'OFF')
export const oneOrZero = flag('1', '0')
/** Missing and unknown words count as yes. */
export const yesUnlessNo: Codec<boolean> = { read: text => text !== 'n', write: yesNo.write }

/** Invalid numbers are read as 0. */
export const count: Codec<number> = { read: text => Number(text) || 0, write: toText }

/** A string that is written as "vide" if it is empty. */
export const textOrVide: Codec<string> = { read: text.read, write: value => text.write(value) || 'vide' }

/** Like `textOrVide`, for a string that is otherwise kept as it is. */
export const rawTextOrVide: Codec<string> = { read: text.read, write: value => value || 'vide' }

/** An object whose values are joined by `separator`, in the order of `fields`. */
export const separatedFields = <F extends Fields>(separator: string, fields: F): Codec<ValuesOf<F>> => {
  const codecs = Object.entries(fields)
  return {
    read: joined => {
      const texts = joined.split(separator)
      const values: Record<string, unknown> = {}
      let index = 0
      // A plain loop for speed, because the app reads hundreds of rows at once.
      for (const [name, codec] of codecs) {
        values[name] = codec.read(texts[index] ?? '')
        index++
      }
      return values as ValuesOf<F>
    },
    write: (values: Record<string, unknown>) =>
      codecs.map(([name, codec]) => codec.write(values[name])).join(separator),
  }
}

/** Like `separatedFields`, for an object that only contains strings. */
export const separatedTexts = <Name extends string>(
  separator: string,
  ...names: Name[]
): Codec<Record<Name, string>> => {
  const fields: Fields = Object.fromEntries(names.map(name => [name, text]))
  return separatedFields(separator, fields) as Codec<Record<Name, string>>
}

/** Some lists have a word of their own for an empty list. */
export const list = <T>(separator: string, item: Codec<T>, emptyList = 'vide'): Codec<T[]> => ({
  read: joined => (['', 'vide', emptyList].includes(joined) ? [] : joined.split(separator).map(item.read)),
  write: values => values.map(item.write).join(separator) || emptyList,
})

export const optional = <T>(codec: Codec<T>): Codec<T | undefined> => ({
  read: text => (text === '' || text === 'vide' ? undefined : codec.read(text)),
  write: value => (value === undefined ? 'vide' : codec.write(value)),
})

/**
 * Selects a page of a long list. `offset` is the number of rows that the app has already received, or "n" for the first
 * page. `anchor` is the time of the first of these rows, or "0". The servers leave out newer rows, which would shift the
 * pages.
 */
export const paging = { offset: text, anchor: text }
export type Paging = ValuesOf<typeof paging>

/** A page of a long list. After the last page, the servers send "stop" or an empty list. */
export const pageOfLongList = <T>(item: Codec<T>): Codec<T[]> => {
  const rows = list('<__>', item)
  return { read: joined => (joined === 'stop' ? [] : rows.read(joined)), write: rows.write }
}

/** The results of a change. `nothingToDo` means, for example, that the item was already deleted. */
export const outcomes = { done: 'on', refused: 'off', nothingToDo: 'vide' } as const
export type WriteOutcome = (typeof outcomes)[keyof typeof outcomes]

const writeOutcome: Codec<WriteOutcome> = {
  read: word => {
    // Some servers leave out the word if there is nothing to do.
    if (word === '') return outcomes.nothingToDo
    return Object.values(outcomes).find(outcome => outcome === word) ?? outcomes.refused
  },
  write: outcome => outcome,
}

/** The first field of most responses to changes. */
export const outcome = { outcome: writeOutcome }
