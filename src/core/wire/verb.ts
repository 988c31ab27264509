// A verb is declared once, with its values and its reply, and used by the screens and by the local platform.
import { type Decoded, type Fields, record, type ValuesOf } from './codec'
import type { ReleaseSettings } from './releaseSettings'
import { successState } from './responseCodes'

export type Family = 'RD' | 'RD1' | 'RD2' | 'RD3' | 'RDcom'

/** Which servers get a request, and how the app and the servers secure the response. */
export interface Transport {
  /** The install servers are built into the app. Those of the user's country are stored during the installation. */
  servers: 'install' | 'country'
  /** How the change tokens of the response are checked: see `checkAndStoreTokens`. */
  tokens:
    | 'none'
    | 'session'
    | 'appWide'
    | 'signIn'
    | 'firstSignIn'
    | 'installationStart'
    | 'installation'
    | 'installationEnd'
    | 'afterInstallation'
  /** The passphrase that decrypts the response. */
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

/** How a request is sent. Each kind of request has a function below, such as `reads`, that sets these rules. */
interface SendingRules {
  /**
   * How the request is repeated if there is no response:
   * - `inParallel`: after 20 seconds, also on another connection. The first response counts.
   * - `replaceFirst`: after 20 seconds. The first request is cancelled.
   * - `afterFailure`: only when the first request has failed.
   * - `ifNotCarriedOut`: only if the servers have certainly not carried out the first one.
   */
  retry: 'inParallel' | 'replaceFirst' | 'afterFailure' | 'ifNotCarriedOut'
  /** Whether the request changes something that the user may look for. If there is no response, the user is told so. */
  writes?: boolean
  /** True if the tapped control shows by itself whether the write was carried out. */
  hasVisibleResult?: boolean
  /** True if the user isn't waiting for the response, so that they needn't know about a failure. */
  failsSilently?: boolean
}

export interface Verb<V extends Fields = Fields, R extends Fields = Fields, P extends Fields = Fields>
  extends SendingRules {
  family: Family
  name: string
  /** True for a write that changes nothing in the cached lists. */
  keepsCachedLists?: boolean
  transport: Transport
  values: V
  /** The fields of the reply behind the state, and behind the reply code where there is one. */
  reply: R
  /** Members that travel beside the enciphered payload. */
  plain: P
  /** False for the few replies that carry their data without a reply code. */
  coded: boolean
}

type VerbOptions<P extends Fields> = Partial<Pick<Verb<Fields, Fields, P>, 'plain' | 'coded' | 'keepsCachedLists'>> &
  Partial<Transport>

/** Returns a function that declares verbs with these rules. */
const declares =
  (rules: SendingRules) =>
  <V extends Fields, R extends Fields = Record<never, never>, P extends Fields = Record<never, never>>(
    family: Family,
    name: string,
    values: V,
    reply = {} as R,
    { plain = {} as P, coded = true, keepsCachedLists, ...transport }: VerbOptions<P> = {},
  ): Verb<V, R, P> => ({
    ...rules,
    family,
    name,
    keepsCachedLists,
    transport: { ...transports[family], ...transport },
    values,
    reply,
    plain,
    coded,
  })

// ---- The kinds of requests. They differ in what happens if a request arrives twice, late or without a response. ----

/** Changes nothing that the user would look for, so two requests do no harm. */
export const reads = declares({ retry: 'inParallel' })

/** Fetches something that the user isn't waiting for. A slow server gets one request at a time. */
export const readsInBackground = declares({ retry: 'replaceFirst', failsSilently: true })

/**
 * Signs the user in, or enters one of their accounts. If the first request arrived late, it would sign the user out of
 * the account that they have entered in the meantime.
 */
export const signsIn = declares({ retry: 'replaceFirst' })

/** Sends the user a code. A second code would make the first one invalid. */
export const sendsCode = declares({ retry: 'afterFailure' })

/** Changes something. Repeating the request changes nothing more, but a late one would undo the user's next change. */
export const writes = declares({ retry: 'replaceFirst', writes: true })

/**
 * Changes something that a second request would change again: it would place another order, for example, or turn a switch
 * back. Without a response, `ask` opens the `screenToCheck`, where the user sees whether the request was carried out.
 */
export const writesOnce = declares({ retry: 'ifNotCarriedOut', writes: true })

/** Adds an item to the user's favourites or removes it. Cached lists don't contain favourites. */
export const setsHeart = declares({ retry: 'replaceFirst', writes: true, hasVisibleResult: true })

/** Changes a PIN. The request contains the current PIN, which would be wrong in a second request. */
export const changesPin = declares({ retry: 'afterFailure', writes: true })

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
export const readResponse = <V extends Verb>(of: V, fields: string[], members: Record<string, unknown>) => {
  const data = fields.slice(of.coded ? 2 : 1)
  const values = Object.entries(of.reply).map(([name, codec], index) => [name, codec.read(data[index] ?? '')])
  const plain = Object.entries(of.plain).map(([name, codec]) => [name, codec.read(String(members[name] ?? ''))])
  return { code: of.coded ? (fields[1] ?? '') : '', ...Object.fromEntries([...values, ...plain]) } as ResponseOf<V>
}

export const writeResponse = <R extends Fields>(of: Verb<Fields, R>, code: string, values: Partial<ValuesOf<R>>) => {
  const given: ValuesOf<Fields> = values
  return [
    successState,
    ...(of.coded ? [code] : []),
    ...Object.entries(of.reply).map(([name, codec]) => (name in given ? codec.write(given[name]) : 'vide')),
  ].join('<@>')
}
