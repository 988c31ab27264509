import type { Fallback } from './fallbacks'

/**
 * The result of one attempt to send a request. `status` says what the app does next. `carriedOut` says whether the
 * servers have done what the request asked for. It only matters for changes, and is 'maybe' if there was no clear
 * response.
 */
export type AttemptResult<Response> = Answer<Response> | Failure | NeedsFallback

/** A response that the screen accepts. */
export interface Answer<Response> {
  status: 'answered'
  carriedOut: 'yes' | 'no'
  response: Response
}

/** There was no response, or an unexpected one. The request may be sent again. */
export interface Failure {
  status: 'failed'
  carriedOut: 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** The response's code, if the attempt failed because the screen doesn't accept this code. */
  unexpectedCode?: string
  /** What the app usually does if this was the last attempt. The screen's own `fallback` takes precedence. */
  afterLastAttempt?: Fallback
}

/** The screen gets no response, and the request isn't sent again. The app opens another screen instead, for example. */
export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: 'yes' | 'no' | 'maybe'
  reason?: string
  /** `mayBeSaved` is true if an earlier attempt may have saved the change, whatever happened to this one. */
  fallback: (mayBeSaved?: boolean) => unknown
}
