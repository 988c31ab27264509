// A codec says how a value stands in a text. Both sides of the wire, and the stores, read and write through it.

export interface Codec<T> {
  read(text: string): T
  write(value: T): string
}

export type Decoded<F> = F extends Codec<infer T> ? T : never

// biome-ignore lint/suspicious/noExplicitAny: a field may hold a value of any type
export type Fields = Record<string, Codec<any>>
/** The fields that can be missing; whoever writes a record leaves them out. */
type Loose<F extends Fields> = { [Name in keyof F]: undefined extends Decoded<F[Name]> ? Name : never }[keyof F]
export type ValuesOf<F extends Fields> = { [Name in Exclude<keyof F, Loose<F>>]: Decoded<F[Name]> } & {
  [Name in Loose<F>]?: Decoded<F[Name]>
}

/** Breaks the separator words in a text, so that nothing that a person typed can shift the fields behind it. */
export const escapeSeparators = (text: string) => text.replace(/<(?=[@_-]+>)/g, '< ').replace(/@(?=_+@)/g, '@ ')

/** A decoded text; one that can't be decoded shows as it was received. */
export const safeDecodeUri = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** What is missing is written as nothing, never as a word for it. */
const orNothing = (value: unknown) => String(value ?? '')

/** A text of its own. Separator words in it are broken. */
export const text: Codec<string> = { read: text => text, write: value => escapeSeparators(orNothing(value)) }

/** A text that may hold fields of its own and goes through as it stands. */
export const rawText: Codec<string> = { read: text => text, write: value => value }

/** A text that travels percent-encoded inside its field. */
export const uriEncodedText: Codec<string> = {
  read: value => safeDecodeUri(textOrVide.read(value)),
  write: value => encodeURIComponent(orNothing(value)),
}

/** "y" or "n". */
export const yesNo: Codec<boolean> = { read: text => text === 'y', write: value => (value ? 'y' : 'n') }

/** A count; whatever is no number reads as 0. */
export const count: Codec<number> = { read: text => Number(text) || 0, write: orNothing }

/** A text for which "vide" stands when there is none. */
export const textOrVide: Codec<string> = {
  read: value => (value === 'vide' ? '' : value),
  write: value => text.write(value) || 'vide',
}

/** A text where there is one. Some servers say "vide" for none, and all know the empty text. */
export const optionalText: Codec<string> = { read: textOrVide.read, write: text.write }

/** Fields in order; a missing one reads as its codec reads the empty text. */
export function record<Name extends string>(separator: string, ...names: Name[]): Codec<Record<Name, string>>
export function record<F extends Fields>(separator: string, fields: F): Codec<ValuesOf<F>>
export function record(separator: string, first: string | Fields, ...rest: string[]): Codec<ValuesOf<Fields>> {
  const fields = typeof first === 'string' ? [first, ...rest].map(name => [name, text] as const) : Object.entries(first)
  return {
    read: joined => {
      const parts = joined.split(separator)
      // A plain loop: hundreds of rows are read at once.
      const values: ValuesOf<Fields> = {}
      for (let at = 0; at < fields.length; at++) {
        const [name, codec] = fields[at] as (typeof fields)[number]
        values[name] = codec.read(parts[at] ?? '')
      }
      return values
    },
    write: values => fields.map(([name, codec]) => codec.write(values[name])).join(separator),
  }
}

/** Items in a row; the word for "none" and the empty text are the empty list. */
export const list = <T>(separator: string, item: Codec<T>, none = 'vide'): Codec<T[]> => ({
  read: joined => (joined === '' || joined === none ? [] : joined.split(separator).map(item.read)),
  write: values => values.map(item.write).join(separator) || none,
})

/** A row that is read when somebody looks at it: years of rows come at once, and a few are seen. */
export const lazyCodec = <T>(item: Codec<T>): Codec<() => T> => ({
  read: text => () => item.read(text),
  write: row => item.write(row()),
})

/** A value that can be missing: "vide" or the empty text. */
export const optional = <T>(codec: Codec<T>): Codec<T | undefined> => ({
  read: text => (text === '' || text === 'vide' ? undefined : codec.read(text)),
  write: value => (value === undefined ? 'vide' : codec.write(value)),
})

/** One page of a long list. "stop" says that nothing follows, as the empty list does. */
export const listPage = <T>(item: Codec<T>): Codec<T[]> => {
  const rows = list('<__>', item)
  return { read: joined => (joined === 'stop' ? [] : rows.read(joined)), write: rows.write }
}

/** How a request to change something can end. `nothingToDo` means, for example, that the item had been deleted before. */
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
