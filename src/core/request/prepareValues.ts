import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'
import type { Verb } from '../wire/verb'
import { storeFailureMessage } from './failureMessage'
import type { PendingRequest } from './requestOptions'
import { screenContext } from './screenContext'

/** Waits for a value, and returns it. If another screen opens in the meantime, the promise never resolves. */
export const resolveIfUserStays = async <T>(value: T | Promise<T>): Promise<T> => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

/**
 * Returns the values that a request sends, or 'alreadySaved' if the servers already have them. Never resolves if the
 * request is no longer needed. `mayBeSaved` is true if an earlier attempt may have saved the values.
 */
export const prepareValues = async <V extends Verb>({ getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const { isStillWanted, showBusy, screenToCheck = screenContext.screenToCheck } = options
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  showBusy?.()
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  // After an attempt that may have saved the change, the next screen must not say that it has failed.
  if (!isStillFetching || mayBeSaved) return resolveIfUserStays(values)
  const removeFailureMessage = storeFailureMessage(screenToCheck)
  const fetchedValues = await resolveIfUserStays(values)
  removeFailureMessage()
  return fetchedValues
}
