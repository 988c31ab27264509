/** What the app does if the screen gets no response, for example open another screen or show a message. */
export type Fallback = () => unknown

/**
 * The result of one attempt to send a request:
 *
 *   status           what happens next                                          example
 *   answered         the screen gets the response                               a change was saved, or refused
 *   failed           the request is sent again, if that does no harm            there was no response
 *   needsFallback    the app opens another screen or shows a message instead    the user lacks the right
 *
 * `carriedOut` says whether the servers have saved a change. It is 'maybe' if there was no clear response.
 */
export type AttemptResult<Response> = Answer<Response> | Failure | NeedsFallback

export interface Answer<Response> {
  status: 'answered'
  carriedOut: 'yes' | 'no'
  response: Response
}

export interface Failure {
  status: 'failed'
  carriedOut: 'no' | 'maybe'
  /** For the developers' log. */
  reason: string
  /** The response's code, if the attempt failed because the screen doesn't accept this code. */
  unexpectedCode?: string
  /** What the app usually does if this was the last attempt. The screen's own `fallback` takes precedence. */
  fallbackAfterRetries?: Fallback
}

export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: 'yes' | 'no' | 'maybe'
  reason?: string
  /** `sendRequest` calls this. `mayBeSaved` is true if this attempt or an earlier one may have saved the change. */
  fallback: (mayBeSaved: boolean) => unknown
}
