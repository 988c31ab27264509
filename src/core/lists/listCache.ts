// Caches the list that the user has seen last, so that it appears at once when they come back. Only one list is cached.
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/** Identifies a list by its screen. If the screen has several lists, followed by what distinguishes them. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Long enough for a phone call. Later, the user probably wants to see what others have changed. */
const maxAgeMs = 60 * 60_000

/**
 * Returns the cached rows of a list, and the value that the servers have sent with them (`option`). Both are '' if the
 * cache contains another list, or if the rows are older than an hour.
 */
export const readCachedList = (owner: ListOwner) => {
  const { listOwner, listRows: rows, listOption: option } = session
  // The age is negative if the phone's clock was set back.
  const age = Date.now() - Number(session.listTime)
  const isRecent = age >= 0 && age < maxAgeMs
  const isCached = listOwner === owner && isRecent
  return isCached ? { rows, option } : { rows: '', option: '' }
}

/**
 * Caches the rows of a list, and the value that the servers have sent with them. Replaces the list that was cached
 * before.
 */
export const cacheList = (owner: ListOwner, rows: string, listSummary: string): void => {
  // Further rows of the same list don't extend its time, because its first rows may be outdated.
  if (!readCachedList(owner).rows) session.listTime = `${Date.now()}`
  session.listOwner = owner
  session.listRows = rows
  session.listOption = listSummary
}

/** Called whenever the cached list may be outdated, so that the next screen requests its rows again. */
export const clearListCache = (): void => {
  session.listRows = ''
  session.listOption = ''
}
