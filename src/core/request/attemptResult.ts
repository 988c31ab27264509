/** What the app does if the screen gets no response, for example open another screen or show a message. */
export type Fallback = () => unknown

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

/** The screen gets no response, and the request isn't sent again. */
export interface NeedsFallback {
  status: 'needsFallback'
  carriedOut: 'yes' | 'no' | 'maybe'
  reason?: string
  /** `mayBeSaved` is true if this attempt or an earlier one may have saved the change. */
  fallback: (mayBeSaved: boolean) => unknown
}
