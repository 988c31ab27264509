// A verb describes one kind of request: its name, the formats of the request and the response, and how it is sent. The
// app uses these descriptions, and so does the local platform in `server/`, which replaces the servers during
// development.
import type { Codec, Fields, ValuesOf } from './codec'
import { defaultTransports, type Family, type Transport } from './transport'

interface SendingRules {
  /**
   * When the app repeats the request if there is no response:
   * - `inParallel`: after 20 seconds, on a second connection. The first response counts.
   * - `replaceFirst`: after 20 seconds. The first request is cancelled.
   * - `afterFailure`: only when the first request has failed.
   */
  retry: 'inParallel' | 'replaceFirst' | 'afterFailure'
  /**
   * For changes. If there is no response, the app tells the user that the change may not have been saved. With `once`, it only
   * repeats the request if the servers certainly haven't saved the change.
   */
  writes?: 'once' | 'repeatable'
  /** Whether the cached lists stay valid after this change. */
  keepsCachedLists?: boolean
  /** If an earlier attempt got no response: whether `nothingToDo` means that it has saved the change, as with deletions. */
  nothingToDoMeansDone?: boolean
  /** Whether the tapped control shows the result. If the user leaves earlier, the next screen doesn't mention the change. */
  hasVisibleResult?: boolean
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

interface VerbOptions<P extends Fields> extends Pick<SendingRules, 'keepsCachedLists' | 'nothingToDoMeansDone'> {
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
export const writes = defineRequestKind({ retry: 'replaceFirst', writes: 'repeatable' })

/**
 * For changes that must not be sent twice. A second request could place another order, for example, or turn a switch
 * back. If the servers don't confirm the change, the app opens a screen where the user can check it.
 */
export const writesOnce = defineRequestKind({ retry: 'afterFailure', writes: 'once' })

/**
 * For adding an item to the user's favourites, or removing it. The tapped button shows the result, so a message only
 * appears if there is no response. Cached lists don't contain favourites.
 */
export const setsHeart = defineRequestKind({
  retry: 'replaceFirst',
  writes: 'repeatable',
  keepsCachedLists: true,
  hasVisibleResult: true,
})

/**
 * For changing a PIN. If the response is slow, the PIN may already be changed, and a repeated request would still
 * contain the old one.
 */
export const changesPin = defineRequestKind({ retry: 'afterFailure', writes: 'repeatable' })
