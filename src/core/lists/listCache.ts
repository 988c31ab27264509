// Caches the last list that the user has seen, so that it appears immediately when they come back.
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/** Identifies a list by the name of its screen. If a screen has several lists, a second word distinguishes them. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/**
 * How long a list stays in the cache. An hour is long enough to come back to the list after a phone call. After that,
 * users probably want to see new data.
 */
const maxAgeMs = 60 * 60_000

/**
 * Returns a list's cached rows, and a value for the whole list, such as the number of ads. Both are '' if another list
 * is cached, or if the rows are older than an hour.
 */
export const readCachedList = (owner: ListOwner) => {
  const { listOwner, listRows: rows, listOption: listValue } = session
  const age = Date.now() - Number(session.listTime)
  const wasClockSetBack = age < 0
  const isRecent = !wasClockSetBack && age < maxAgeMs
  const isCached = listOwner === owner && isRecent
  return isCached ? { rows, listValue } : { rows: '', listValue: '' }
}

/**
 * Caches the rows that the app has received so far, and a value for the whole list, such as the number of ads. Adding
 * rows to a cached list doesn't reset its age.
 */
export const cacheList = (owner: ListOwner, rows: string, listValue: string): void => {
  const isAlreadyCached = readCachedList(owner).rows !== ''
  if (!isAlreadyCached) session.listTime = `${Date.now()}`
  session.listOwner = owner
  session.listRows = rows
  session.listOption = listValue
}

/** Clears the cached list, so that the next screen requests the rows again. Called when the list may be outdated. */
export const clearListCache = (): void => {
  session.listRows = ''
  session.listOption = ''
}
