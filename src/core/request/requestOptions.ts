// The options that a screen can set for a request.
import type { Fields, ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { ResponseOf, Verb } from '../wire/verb'
import type { FormControl } from './unsavedInput'

/**
 * Returns the values to send, or 'alreadySaved' if the servers already have them. Called before each attempt.
 * `mayBeSaved` is true if the servers may have saved the values of an earlier attempt.
 */
export type GetRequestValues<V extends Fields> = (
  mayBeSaved: boolean,
) => ValuesOf<V> | Promise<ValuesOf<V> | 'alreadySaved'>

export interface RequestOptions<Response = unknown> {
  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /**
   * True if the screen displays refusals itself. Usually, a response only counts if its first field, the state, is
   * "on". With this option, the screen also gets responses with another state.
   */
  acceptsAnyState?: boolean

  /**
   * Return false to cancel the request without a message. Called before each attempt. If all attempts to load data have
   * failed, also called before `fallback` or its default.
   */
  isStillWanted?: () => boolean
  /** Shows that the app is busy. Called at the same times as `isStillWanted`. */
  showBusy?: () => void
  /**
   * Runs when an attempt has failed because of an unexpected response code, for example to show the refusal for a
   * moment. The next attempt starts when the promise resolves.
   */
  onUnexpectedCode?: () => Promise<unknown>

  /**
   * What the app does if the response has an unexpected code. By default, it usually repeats the request. Even with
   * 'leaveAccount', it repeats a change that the database has refused (`writeFailedCode`).
   */
  unexpectedCodeAction?: 'leaveAccount'
  /**
   * What the app does when all attempts have failed. By default, it usually tests the connection. This function needn't
   * tell the user that a change has failed, because the next screen does. Not called if the user has to continue on another
   * screen, for example because an order may have been placed, or because the account has changed.
   */
  fallback?: () => unknown
  /** Replaces the default for `fallback` if the last attempt failed because of an unexpected response code. */
  unexpectedCodeFallback?: () => unknown
  /** Replaces the default for `fallback` if the last attempt failed because the response's state wasn't "on". */
  unexpectedStateFallback?: () => unknown
  /** Opens what shows whether a `writesOnce` change was saved. By default, this is `screenToCheck` or the current screen. */
  unconfirmedChangeFallback?: () => void

  /** The screen where the user can check whether the change was saved. The notice about the change links to it. */
  screenToCheck?: ScreenName
  /** The fields that the change saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

export interface PendingRequest<V extends Verb> {
  verb: V
  getValues: GetRequestValues<V['requestFields']>
  options: RequestOptions<ResponseOf<V>>
}
