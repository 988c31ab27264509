// A verb is declared once, with its values and its reply, and used by the screens and by the local platform.
import { type Decoded, type Fields, record, type ValuesOf } from './codec'
import type { ReleaseSettings } from './releaseSettings'
import { successState } from './responseCodes'

export type Family = 'RD' | 'RD1' | 'RD2' | 'RD3' | 'RDcom'

/** Whom a verb asks, and what it agrees on with them. */
export interface Transport {
  /** Those that every install knows, or those of the person's country. */
  servers: 'install' | 'country'
  /** Which change tokens its reply must agree with; an install takes them over step by step. */
  tokens:
    | 'none'
    | 'session'
    | 'appWide'
    | 'signIn'
    | 'firstSignIn'
    | 'installed'
    | 'announcing'
    | 'adopting'
    | 'adopted'
  /** What its reply is enciphered with. */
  passphrase: 'installCode' | 'appointment' | 'update'
}

const session: Transport = { servers: 'country', tokens: 'session', passphrase: 'installCode' }
const transports: Record<Family, Transport> = {
  RD: { ...session, tokens: 'signIn' },
  RD1: session,
  RD2: session,
  RD3: session,
  RDcom: { ...session, tokens: 'none', passphrase: 'appointment' },
}

export const passphraseOf = ({ transport }: Verb, { Divor_CodInstallID, passphrases }: ReleaseSettings) =>
  transport.passphrase === 'installCode' ? Divor_CodInstallID : passphrases[transport.passphrase]

/** How a request travels. The words below set it, each by what the request means to a person. */
interface Manner {
  /**
   * How it leaves again when no answer comes: `beside` the first one, `instead` of it after 20 seconds, `after` it has broken
   * off by itself, or `never` unless nothing was done for sure.
   */
  again: 'beside' | 'instead' | 'after' | 'never'
  /** Whether it leaves something behind that somebody finds later. Until it is answered, that is noted for the person. */
  writes?: boolean
  /** What the person tapped shows by itself how it went, and no list tells of it: it is noted only when no answer came. */
  evident?: boolean
  /** Nobody waits for it: what goes wrong passes in silence. */
  silent?: boolean
}

export interface Verb<V extends Fields = Fields, R extends Fields = Fields, P extends Fields = Fields> extends Manner {
  family: Family
  name: string
  /** No list tells of it, so those that are kept stay true. */
  unlisted?: boolean
  transport: Transport
  values: V
  /** The fields of the reply behind the state, and behind the reply code where there is one. */
  reply: R
  /** Members that travel beside the enciphered payload. */
  plain: P
  /** False for the few replies that carry their data without a reply code. */
  coded: boolean
}

const declares =
  (manner: Manner) =>
  <V extends Fields, R extends Fields = Record<never, never>, P extends Fields = Record<never, never>>(
    family: Family,
    name: string,
    values: V,
    reply = {} as R,
    {
      plain = {} as P,
      coded = true,
      unlisted,
      ...transport
    }: { plain?: P; coded?: boolean; unlisted?: boolean } & Partial<Transport> = {},
  ): Verb<V, R, P> => ({
    ...manner,
    family,
    name,
    unlisted,
    transport: { ...transports[family], ...transport },
    values,
    reply,
    plain,
    coded,
  })

// ---- The words that declare a verb: what if it comes twice, or late, or without an answer? ----

/** Changes nothing that anybody would look for: whichever answer comes first is good. */
export const reads = declares({ again: 'beside' })

/** Nobody waits for it, and a slow server has enough to do without two of each. */
export const readsInBackground = declares({ again: 'instead', silent: true })

/** Signs somebody in, or into one of their accounts. Late, it would throw them out of where they are by then. */
export const signsIn = declares({ again: 'instead' })

/** Sends somebody a code. A second one would make the first worthless. */
export const sendsCode = declares({ again: 'after' })

/** Leaves something behind. Twice it leaves the same, but late it would undo what the person does next. */
export const writes = declares({ again: 'instead', writes: true })

/**
 * Twice it would do something else: add a second one, or turn back what it turned. Without an answer the person is led to
 * where they see whether it was done: `ask` takes that screen as `screenToCheck`.
 */
export const writesOnce = declares({ again: 'never', writes: true })

/** Puts a heart on something, or takes it away. Whoever goes on needs no word about it, and no kept list tells of hearts. */
export const setsHeart = declares({ again: 'instead', writes: true, evident: true })

/** A second one would find another PIN than it names. */
export const changesPin = declares({ again: 'after', writes: true })

/** What the requests of a signed-in account begin with. */
export const sessionCodec = record('<@>', 'token', 'language', 'install')
export type Session = Decoded<typeof sessionCodec>

/** With how many of them a family's requests begin. The appointment service asks for the token alone. */
export const sessionFieldCount: Record<Family, number> = { RD: 0, RD1: 3, RD2: 3, RD3: 3, RDcom: 1 }

export const name_apps = 'apps1'

/** The text of a request, before it is enciphered. */
export const requestText = (family: Family, name: string, values: string) =>
  [family, name, name_apps, encodeURIComponent(values)].join('@')

/** An undefined value isn't sent at all when none follows. Before another one it keeps its place. */
export const writeValues = <V extends Fields>(of: Verb<V>, values: ValuesOf<V>, session?: Session) => {
  const given: ValuesOf<Fields> = values
  const fields = Object.entries(of.values)
  return [
    ...(session ? sessionCodec.write(session).split('<@>').slice(0, sessionFieldCount[of.family]) : []),
    ...fields
      .filter((_, at) => fields.slice(at).some(([name]) => given[name] !== undefined))
      .map(([name, codec]) => codec.write(given[name])),
  ].join('<@>')
}

export type VerbResponse<R extends Fields, P extends Fields> = { code: string } & ValuesOf<R> & ValuesOf<P>
export type ResponseOf<V extends Pick<Verb, 'reply' | 'plain'>> = VerbResponse<V['reply'], V['plain']>

/** Reads the fields behind the state "on". */
export const readResponse = <R extends Fields, P extends Fields>(
  of: Verb<Fields, R, P>,
  fields: string[],
  members: Record<string, unknown>,
) => {
  const data = fields.slice(of.coded ? 2 : 1)
  const values = Object.entries(of.reply).map(([name, codec], index) => [name, codec.read(data[index] ?? '')])
  const plain = Object.entries(of.plain).map(([name, codec]) => [name, codec.read(String(members[name] ?? ''))])
  return { code: of.coded ? (fields[1] ?? '') : '', ...Object.fromEntries([...values, ...plain]) } as VerbResponse<R, P>
}

export const writeResponse = <R extends Fields>(of: Verb<Fields, R>, code: string, values: Partial<ValuesOf<R>>) => {
  const given: ValuesOf<Fields> = values
  return [
    successState,
    ...(of.coded ? [code] : []),
    ...Object.entries(of.reply).map(([name, codec]) => (name in given ? codec.write(given[name]) : 'vide')),
  ].join('<@>')
}
