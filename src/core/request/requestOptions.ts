// The options that a screen can set for a request.
import type { Fields, ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { ResponseOf, Verb } from '../wire/verb'
import type { Fallback } from './fallbacks'
import type { FormControl } from './formFields'

/**
 * Returns the values to send, or 'alreadySaved' if the servers already have them. Called before each attempt.
 * `mayBeSaved` is true if the servers may have saved the values of an earlier attempt.
 */
export type GetRequestValues<V extends Fields> = (
  mayBeSaved: boolean,
) => ValuesOf<V> | Promise<ValuesOf<V> | 'alreadySaved'>

export interface RequestOptions<Response = unknown> {
  // ---- Which responses the screen accepts ----

  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /**
   * True if the screen displays refusals itself. It then also accepts responses whose state isn't "on". The state is
   * the field before the code.
   */
  acceptsAnyState?: boolean

  // ---- During the attempts ----

  /**
   * Returns false to cancel the request without a message. Called before each attempt. If all attempts of a request for
   * data have failed, also called before the fallback.
   */
  isStillWanted?: () => boolean
  /**
   * Runs before each attempt, for example to show that the app is busy. If all attempts of a request for data have
   * failed, also runs before the fallback.
   */
  onAttempt?: () => void
  /**
   * Runs when an attempt has failed because of the response's code, for example to show the refusal for a moment. The
   * next attempt starts when the promise resolves.
   */
  onUnexpectedCode?: () => Promise<unknown>

  // ---- If there is no accepted response ----

  /** What the app does if the response's code isn't accepted. By default, it repeats the request. */
  unexpectedCodeAction?: 'leaveAccount'
  /**
   * Runs after the last failed attempt, in place of the usual fallback, `unexpectedCodeFallback` and
   * `unexpectedStateFallback`. If an order may have been placed, `screenToCheck` opens instead. The next screen
   * tells the user if a change has failed, so the fallback needn't.
   */
  fallback?: Fallback
  /** Runs after the last attempt if it failed because of the response's code. */
  unexpectedCodeFallback?: Fallback
  /** Runs after the last attempt if it failed because of the response's state. */
  unexpectedStateFallback?: Fallback

  // ---- For changes ----

  /** The screen where the user can check whether the change was saved. The notice about the change links to it. */
  screenToCheck?: ScreenName
  /** The fields that the change saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

/** A request with everything that is needed to send it and to check the response. */
export interface PendingRequest<V extends Verb> {
  verb: V
  getValues: GetRequestValues<V['requestFields']>
  options: RequestOptions<ResponseOf<V>>
}

/** Any `PendingRequest`, for functions that don't need its values or the exact type of its response. */
export interface AnyRequest {
  verb: Verb
  options: RequestOptions<never>
}
