// A verb declares one kind of request: its name, the formats of the request and its response, and how it is sent. The
// app and the local platform use the same declarations.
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
  requestFields: V
  /** The fields of the response after the state and the code. */
  responseFields: R
  /** The fields of the response that aren't encrypted. */
  plainFields: P
  /** False for the few responses without a code. */
  hasCode: boolean
}

interface VerbOptions<P extends Fields> extends Partial<Transport> {
  plainFields?: P
  hasCode?: boolean
  keepsCachedLists?: boolean
}

/** Returns a function that declares verbs with these rules. */
const declares =
  (rules: SendingRules) =>
  <V extends Fields, R extends Fields = Record<never, never>, P extends Fields = Record<never, never>>(
    family: Family,
    name: string,
    requestFields: V,
    responseFields = {} as R,
    { plainFields = {} as P, hasCode = true, keepsCachedLists, ...transport }: VerbOptions<P> = {},
  ): Verb<V, R, P> => ({
    ...rules,
    family,
    name,
    keepsCachedLists,
    transport: { ...transports[family], ...transport },
    requestFields,
    responseFields,
    plainFields,
    hasCode,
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
 * Changes something that a second request would change again: it would place another order, for example, or turn a
 * switch back. Without a response, `ask` opens its `screenToCheck`, where the user sees whether the request was carried
 * out.
 */
export const writesOnce = declares({ retry: 'ifNotCarriedOut', writes: true })

/** Adds an item to the user's favourites or removes it. Cached lists don't contain favourites. */
export const setsHeart = declares({ retry: 'replaceFirst', writes: true, hasVisibleResult: true })

/** Changes a PIN. The request contains the current PIN, which would be wrong in a second request. */
export const changesPin = declares({ retry: 'afterFailure', writes: true })

// ---- Writing and reading the texts that are sent ----

/** The fields that identify the session, at the beginning of a request. */
export const sessionCodec = record('<@>', 'token', 'language', 'install')
export type Session = Decoded<typeof sessionCodec>

/** How many of the session's fields a request contains. The appointment service only gets the token. */
export const sessionFieldCounts: Record<Family, number> = { RD: 0, RD1: 3, RD2: 3, RD3: 3, RDcom: 1 }

export const name_apps = 'apps1'

/** The text of a request, before it is encrypted. */
export const requestText = (family: Family, name: string, values: string) =>
  [family, name, name_apps, encodeURIComponent(values)].join('@')

/** Writes the values of a request. Undefined values at the end are left out. */
export const writeValues = <V extends Fields>(verb: Verb<V>, values: ValuesOf<V>, session?: Session) => {
  const sessionFields = session ? sessionCodec.write(session).split('<@>') : []
  const allValues: ValuesOf<Fields> = values
  const fields = Object.entries(verb.requestFields)
  const sentFields = fields.filter((_, index) => fields.slice(index).some(([name]) => allValues[name] !== undefined))
  return [
    ...sessionFields.slice(0, sessionFieldCounts[verb.family]),
    ...sentFields.map(([name, codec]) => codec.write(allValues[name])),
  ].join('<@>')
}

export type VerbResponse<R extends Fields, P extends Fields> = { code: string } & ValuesOf<R> & ValuesOf<P>
export type ResponseOf<V extends Pick<Verb, 'responseFields' | 'plainFields'>> = VerbResponse<
  V['responseFields'],
  V['plainFields']
>

/** Reads a response: its decrypted fields, beginning with the state, and its plain ones. */
export const readResponse = <V extends Verb>(
  verb: V,
  decryptedFields: string[],
  plainFields: Record<string, unknown>,
) => {
  const [, code = '', ...fieldsAfterCode] = decryptedFields
  const fields = verb.hasCode ? fieldsAfterCode : decryptedFields.slice(1)
  const values = Object.entries(verb.responseFields).map(([name, codec], index) => [
    name,
    codec.read(fields[index] ?? ''),
  ])
  const plainValues = Object.entries(verb.plainFields).map(([name, codec]) => [
    name,
    codec.read(String(plainFields[name] ?? '')),
  ])
  return { code: verb.hasCode ? code : '', ...Object.fromEntries([...values, ...plainValues]) } as ResponseOf<V>
}

/** Writes the fields of a response that are encrypted. Missing values are written as "vide". */
export const writeResponse = <R extends Fields>(verb: Verb<Fields, R>, code: string, values: Partial<ValuesOf<R>>) => {
  const allValues: ValuesOf<Fields> = values
  const fields = Object.entries(verb.responseFields).map(([name, codec]) =>
    name in allValues ? codec.write(allValues[name]) : 'vide',
  )
  return [successState, ...(verb.hasCode ? [code] : []), ...fields].join('<@>')
}
