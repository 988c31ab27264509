// A verb is declared once, with its values and its reply, and used by the screens and by the local platform.
import { type Decoded, type Fields, record, type ValuesOf } from './codec'
import type { ReleaseSettings } from './releaseSettings'

export type Family = 'RD' | 'RD1' | 'RD2' | 'RD3' | 'RDcom'

/** How a verb travels. */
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
  /** Nobody waits for it: what goes wrong passes in silence. */
  silent?: boolean
  /** It sends somebody a code, or changes their PIN: a second one on its way would do harm. */
  alone?: boolean
  /** Like a write, it would undo what the person does next if it came late: none leaves while another is on its way. */
  inOrder?: boolean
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

export interface Verb<V extends Fields = Fields, R extends Fields = Fields, P extends Fields = Fields> {
  family: Family
  name: string
  /** Whether it leaves something behind that somebody finds later. */
  writes: boolean
  /** Doing it twice would do something else: it is sent again only when nothing was done for sure. */
  once: boolean
  /** No list tells of it, so those that are kept stay true. */
  unlisted: boolean
  /** What the person tapped shows by itself how it went, like a heart. */
  evident: boolean
  transport: Transport
  values: V
  /** The fields of the reply behind the state, and behind the reply code where there is one. */
  reply: R
  /** Members that travel beside the enciphered payload. */
  plain: P
  /** False for the few replies that carry their data without a reply code. */
  coded: boolean
}

const declared =
  (writes: boolean) =>
  <V extends Fields, R extends Fields = Record<never, never>, P extends Fields = Record<never, never>>(
    family: Family,
    name: string,
    values: V,
    reply?: R,
    {
      plain,
      coded = true,
      once = false,
      unlisted = false,
      evident = false,
      ...transport
    }: { plain?: P; coded?: boolean; once?: boolean; unlisted?: boolean; evident?: boolean } & Partial<Transport> = {},
  ): Verb<V, R, P> => ({
    family,
    name,
    writes,
    once,
    unlisted,
    evident,
    transport: { ...transports[family], ...transport },
    values,
    reply: reply ?? ({} as R),
    plain: plain ?? ({} as P),
    coded,
  })

/** Declares what changes nothing that anybody would look for: signing in, asking for a code or counting a view, too. */
export const reads = declared(false)

/** Declares what leaves something behind. A request without an answer may have done it. */
export const writes = declared(true)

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

export type Reply<R extends Fields, P extends Fields> = { code: string } & ValuesOf<R> & ValuesOf<P>
export type ReplyOf<V extends Pick<Verb, 'reply' | 'plain'>> = Reply<V['reply'], V['plain']>

/** Reads the fields behind the state "on". */
export const readReply = <R extends Fields, P extends Fields>(
  of: Verb<Fields, R, P>,
  fields: string[],
  members: Record<string, unknown>,
) => {
  const data = fields.slice(of.coded ? 2 : 1)
  const values = Object.entries(of.reply).map(([name, codec], index) => [name, codec.read(data[index] ?? '')])
  const plain = Object.entries(of.plain).map(([name, codec]) => [name, codec.read(String(members[name] ?? ''))])
  return { code: of.coded ? (fields[1] ?? '') : '', ...Object.fromEntries([...values, ...plain]) } as Reply<R, P>
}

export const writeReply = <R extends Fields>(of: Verb<Fields, R>, code: string, values: Partial<ValuesOf<R>>) => {
  const given: ValuesOf<Fields> = values
  return [
    'on',
    ...(of.coded ? [code] : []),
    ...Object.entries(of.reply).map(([name, codec]) => (name in given ? codec.write(given[name]) : 'vide')),
  ].join('<@>')
}
