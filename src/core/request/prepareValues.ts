// Gets the values that a request sends. Some screens first have to fetch them, which takes a while.
import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'
import { persistent } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import type { PendingRequest } from './requestOptions'
import { screenContext } from './screenContext'

/** Waits for a value, and returns it. If another screen opens in the meantime, the promise never resolves. */
export const resolveIfUserStays = async <T>(value: T | Promise<T>): Promise<T> => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

/**
 * The messages for the next screen while values are being fetched, oldest first. Only the last one is stored in
 * `persistent.flashMessage`. If the user saves A and then B, for example, before the values of A have arrived:
 *
 *   A begins            ['', 'A failed']
 *   B begins            ['', 'A failed', 'B failed']
 *   A's values arrive   ['', 'B failed']
 *   B's values arrive   ['']
 */
const messageStack: string[] = []

/** Waits for the values of a change. If the user leaves in the meantime, the next screen says that it has failed. */
const waitForFetchedValues = async <T>(values: Promise<T>, screenToCheck: ScreenName | ''): Promise<T> => {
  // An earlier screen or another change may already have stored a message, which the user mustn't miss.
  if (persistent.flashMessage !== messageStack.at(-1)) messageStack.push(persistent.flashMessage)
  const message = `failed,${screenToCheck},${Date.now()}`
  messageStack.push(message)
  persistent.flashMessage = message
  const fetchedValues = await resolveIfUserStays(values)
  messageStack.splice(messageStack.indexOf(message), 1)
  // If a newer message has replaced this one, keep it.
  if (persistent.flashMessage === message) persistent.flashMessage = messageStack.at(-1) ?? ''
  return fetchedValues
}

/**
 * Returns the values for the next attempt, or 'alreadySaved' if the servers already have them. Never resolves if the
 * request is no longer needed. `mayBeSaved` is true if an earlier attempt may have saved the values.
 */
export const prepareValues = async <V extends Verb>({ getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const { isStillWanted, showBusy, screenToCheck = screenContext.screenToCheck } = options
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  showBusy?.()
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  // After an attempt that may have saved the change, the next screen must not say that it has failed.
  return isStillFetching && !mayBeSaved ? waitForFetchedValues(values, screenToCheck) : resolveIfUserStays(values)
}
