// A verb describes one kind of request: its name, the formats of the request and the response, and how it is sent. The
// app uses these descriptions, and so does the local platform in `server/`, which replaces the servers during
// development.
import type { Codec, Fields, ValuesOf } from './codec'
import { defaultTransports, type Family, type Transport } from './transport'

interface SendingRules {
  /** For changes. Those that may only be sent `once` aren't repeated without a response, because they could be saved twice. */
  writes?: 'once' | 'repeatable'
  /** Whether the cached lists stay valid after this change. */
  keepsCachedLists?: boolean
  /** Whether text that the user has typed on the same screen stays unsaved. */
  keepsUnsavedInput?: boolean
  /** Whether to hide failures from the user, who isn't waiting for the response. */
  failsSilently?: boolean
}

export interface Verb<V extends Fields = Fields, R extends Fields = Fields, P extends Fields = Fields>
  extends SendingRules {
  family: Family
  name: string
  transport: Transport
  requestFields: V
  /** The fields of the response after the state and the code. */
  responseFields: R
  /** The fields of the response that aren't encrypted. */
  plainFields: P
  /** Whether the response contains a code. Only a few responses don't. */
  hasCode: boolean
}

export type VerbResponse<R extends Fields, P extends Fields> = { code: string } & ValuesOf<R> & ValuesOf<P>
export type ResponseOf<V extends Pick<Verb, 'responseFields' | 'plainFields'>> = VerbResponse<
  V['responseFields'],
  V['plainFields']
>

interface VerbOptions<P extends Fields> extends Pick<SendingRules, 'keepsCachedLists' | 'keepsUnsavedInput'> {
  plainFields?: P
  hasCode?: boolean
  /** What differs from the default transport of the request's family. */
  transport?: Partial<Transport>
}

export interface PlainField<T> extends Codec<T> {
  sentName?: string
}
/** A field that isn't encrypted, and for which the servers have another name than the code. */
export const sentAs = <T>(sentName: string, codec: Codec<T>): PlainField<T> => ({ ...codec, sentName })

type NoFields = Record<never, never>

const defineRequestKind =
  (rules: SendingRules) =>
  // For example, `reads('RD3', 'Article_afiche', { id: text }, { ad })` describes a request for an ad.
  <V extends Fields, R extends Fields = NoFields, P extends Fields = NoFields>(
    family: Family,
    name: string,
    requestFields: V,
    responseFields = {} as R,
    { plainFields = {} as P, hasCode = true, transport, ...ownRules }: VerbOptions<P> = {},
  ): Verb<V, R, P> => ({
    ...rules,
    ...ownRules,
    family,
    name,
    requestFields,
    responseFields,
    plainFields,
    hasCode,
    transport: { ...defaultTransports[family], ...transport },
  })

// ---- The kinds of requests ----

/** For requests that don't save anything. */
export const reads = defineRequestKind({})

/** For requests whose response the user isn't waiting for. */
export const readsInBackground = defineRequestKind({ failsSilently: true })

/** For changes that can safely be sent twice, such as a new name. */
export const writes = defineRequestKind({ writes: 'repeatable' })

/** For changes that must not be sent twice, such as an order. Without a response, the next screen says that the user has to check. */
export const writesOnce = defineRequestKind({ writes: 'once' })
