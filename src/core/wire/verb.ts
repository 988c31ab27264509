// A verb describes one kind of request: its name, the formats of the request and the response, and how it is sent. The
// app uses these descriptions, and so does the local platform in `server/`, which replaces the servers during
// development.
import { type Codec, type Fields, text, type ValuesOf } from './codec'
import type { ReleaseSettings } from './releaseSettings'
import { successState } from './responseCodes'

/**
 * The first word of a request. `RD` is for requests without a session, such as signing in. `RD1` (shell and settings),
 * `RD2` (configuration of the account) and `RD3` (all other sections) are sent with the user's session. `RDcom` is for
 * the appointment service.
 */
export type Family = 'RD' | 'RD1' | 'RD2' | 'RD3' | 'RDcom'

export interface Transport {
  /**
   * The addresses of the install servers are built into the app. Those of the country's servers are stored during the
   * installation.
   */
  servers: 'install' | 'country'
  /** How the change tokens of the response are checked: see `checkAndStoreTokens`. */
  tokens:
    | 'none'
    | 'session'
    | 'help'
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
const defaultTransports: Record<Family, Transport> = {
  RD: { ...session, tokens: 'signIn' },
  RD1: session,
  RD2: session,
  RD3: session,
  RDcom: { ...session, tokens: 'none', passphrase: 'appointment' },
}

export const responsePassphrase = (
  { transport }: Verb,
  { Divor_CodInstallID, passphrases }: ReleaseSettings,
): string => (transport.passphrase === 'installCode' ? Divor_CodInstallID : passphrases[transport.passphrase])

interface SendingRules {
  /**
   * When the app repeats the request if there is no response:
   * - `inParallel`: after 20 seconds, on a second connection. The first response counts.
   * - `replaceFirst`: after 20 seconds. The first request is cancelled.
   * - `afterFailure`: only when the first request has failed.
   * - `ifNotCarriedOut`: only if it is certain that the servers haven't processed the first request.
   */
  retry: 'inParallel' | 'replaceFirst' | 'afterFailure' | 'ifNotCarriedOut'
  /** For changes. If there is no response, the app tells the user that the change may not have been saved. */
  writes?: boolean
  /** Whether the tapped control itself shows that the change was saved. */
  hasVisibleResult?: boolean
  /** Whether to hide failures from the user, who isn't waiting for the response. */
  failsSilently?: boolean
}

export interface Verb<V extends Fields = Fields, R extends Fields = Fields, P extends Fields = Fields>
  extends SendingRules {
  family: Family
  name: string
  /** Whether the cached lists stay valid after this change. */
  keepsCachedLists?: boolean
  transport: Transport
  requestFields: V
  /** The fields of the response after the state and the code. */
  responseFields: R
  /** The fields of the response that aren't encrypted. */
  plainFields: P
  /** Whether the response contains a code. Only a few responses don't. */
  hasCode: boolean
}

interface VerbOptions<P extends Fields> {
  plainFields?: P
  hasCode?: boolean
  keepsCachedLists?: boolean
  /** What differs from the default transport of the request's family. */
  transport?: Partial<Transport>
}

interface PlainField<T> extends Codec<T> {
  sentName?: string
}
/** A field that isn't encrypted, and for which the servers have another name than the code. */
export const sentAs = <T>(sentName: string, codec: Codec<T>): PlainField<T> => ({ ...codec, sentName })
export const sentNameOf = (name: string, { sentName = name }: PlainField<unknown>): string => sentName

type NoFields = Record<never, never>

const defineRequestKind =
  (rules: SendingRules) =>
  // For example, `reads('RD3', 'Article_afiche', { id: text }, { ad })` describes a request for an ad.
  <V extends Fields, R extends Fields = NoFields, P extends Fields = NoFields>(
    family: Family,
    name: string,
    requestFields: V,
    responseFields = {} as R,
    { plainFields = {} as P, hasCode = true, keepsCachedLists, transport }: VerbOptions<P> = {},
  ): Verb<V, R, P> => ({
    ...rules,
    family,
    name,
    requestFields,
    responseFields,
    plainFields,
    hasCode,
    keepsCachedLists,
    transport: { ...defaultTransports[family], ...transport },
  })

// ---- The kinds of requests. They differ in what happens if a request arrives twice, late or without a response. ----

/** For requests that don't change anything the user would notice. */
export const reads = defineRequestKind({ retry: 'inParallel' })

/** For requests whose response the user isn't waiting for. */
export const readsInBackground = defineRequestKind({ retry: 'replaceFirst', failsSilently: true })

/**
 * For requests that sign the user in, or enter one of their accounts. The first request is cancelled before a retry,
 * because it could arrive late and sign the user out of the account that they have entered in the meantime.
 */
export const signsIn = defineRequestKind({ retry: 'replaceFirst' })

/**
 * For requests that send a code to the user. They are only repeated after a failure, because a second code replaces the
 * first.
 */
export const sendsCode = defineRequestKind({ retry: 'afterFailure' })

/**
 * For changes that can safely be sent twice, such as a new name. The first request is cancelled before a retry, because
 * it could arrive late and undo the user's next change.
 */
export const writes = defineRequestKind({ retry: 'replaceFirst', writes: true })

/**
 * For changes that must not be sent twice. A second request could place another order, for example, or turn a switch
 * back. If it is unclear whether the change was saved, the app opens a screen where the user can check it.
 */
export const writesOnce = defineRequestKind({ retry: 'ifNotCarriedOut', writes: true })

/**
 * For adding an item to the user's favourites, or removing it. The tapped button shows the result, so a message only
 * appears if there is no response. Cached lists stay valid, because they don't contain favourites.
 */
export const setsHeart = defineRequestKind({ retry: 'replaceFirst', writes: true, hasVisibleResult: true })

/**
 * For changing a PIN. If the response is slow, the PIN may already be changed, and a repeated request would still
 * contain the old one.
 */
export const changesPin = defineRequestKind({ retry: 'afterFailure', writes: true })

// ---- Writing and reading the texts that are sent ----

export type Session = Record<'token' | 'language' | 'installCode', string>

const wholeSession = ['token', 'language', 'installCode'] as const
/** What each request contains of the session, before its own values. */
export const sessionFields: Record<Family, readonly (keyof Session)[]> = {
  RD: [],
  RD1: wholeSession,
  RD2: wholeSession,
  RD3: wholeSession,
  RDcom: ['token'],
}

/** The third part of every request. */
export const name_apps = 'apps1'

/** Returns the text to encrypt. `values` comes from `encodeRequestValues`. */
export const buildRequestText = (family: Family, name: string, values: string): string =>
  // If a typed text was shortened in the middle of an emoji, `encodeURIComponent` can't encode the remaining half.
  [family, name, name_apps, encodeURIComponent(values.replace(/\p{Surrogate}/gu, ''))].join('@')

export const encodeRequestValues = <V extends Fields>(
  verb: Verb<V>,
  values: ValuesOf<V>,
  session?: Session,
): string => {
  const sessionTexts = session ? sessionFields[verb.family].map(name => text.write(session[name])) : []
  // The same object, typed so that values can be looked up by name.
  const valuesByName: Record<string, unknown> = values
  const fields = Object.entries(verb.requestFields).map(([name, codec]) => ({ codec, value: valuesByName[name] }))
  // Missing values can only be left out at the end, because the servers identify values by their position.
  while (fields.length > 0 && fields.at(-1)?.value === undefined) fields.pop()
  return [...sessionTexts, ...fields.map(({ codec, value }) => codec.write(value))].join('<@>')
}

export type VerbResponse<R extends Fields, P extends Fields> = { code: string } & ValuesOf<R> & ValuesOf<P>
export type ResponseOf<V extends Pick<Verb, 'responseFields' | 'plainFields'>> = VerbResponse<
  V['responseFields'],
  V['plainFields']
>

/** `texts` are in the order of the fields. */
export const readFields = (fields: Fields, texts: unknown[]) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, codec], index) => [name, codec.read(String(texts[index] ?? ''))]),
  )

/** `plainTexts` contains the values that weren't encrypted, by name. */
export const decodeResponse = <V extends Verb>(
  verb: V,
  decryptedTexts: string[],
  plainTexts: Record<string, unknown>,
): ResponseOf<V> => {
  // For example, ["on", "1174", …]: the state, the code, and the values. Callers check the state themselves.
  const [, ...valueTexts] = decryptedTexts
  const code = verb.hasCode ? valueTexts.shift() : undefined
  const plainValueTexts = Object.entries(verb.plainFields).map(([name, codec]) => plainTexts[sentNameOf(name, codec)])
  return {
    code: code ?? '',
    ...readFields(verb.responseFields, valueTexts),
    ...readFields(verb.plainFields, plainValueTexts),
  } as ResponseOf<V>
}

/** Only used by the local platform. */
export const encodeResponse = <R extends Fields>(
  verb: Verb<Fields, R>,
  code: string,
  values: Partial<ValuesOf<R>>,
): string => {
  const valuesByName: Record<string, unknown> = values
  const valueTexts = Object.entries(verb.responseFields).map(([name, codec]) =>
    name in valuesByName ? codec.write(valuesByName[name]) : 'vide',
  )
  const codeTexts = verb.hasCode ? [code] : []
  return [successState, ...codeTexts, ...valueTexts].join('<@>')
}
