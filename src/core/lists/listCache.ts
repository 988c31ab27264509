// Caches the list that the user has seen last, so that it appears at once when they come back. Only one list is cached.
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/** Identifies a list by its screen. If the screen has several lists, followed by what distinguishes them. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Long enough for a phone call. Later, the user probably wants to see what others have changed. */
const maxAgeMs = 60 * 60_000

/**
 * Returns the cached rows of a list. `owner` says which list it is, by the name of its screen. `option` is what the
 * servers have sent about the whole list, such as the number of ads. Both are '' if the cache contains another list, or
 * if the rows are older than an hour.
 */
export const readCachedList = (owner: ListOwner) => {
  const { listOwner, listRows: rows, listOption: option } = session
  const age = Date.now() - Number(session.listTime)
  const wasClockSetBack = age < 0
  const isRecent = !wasClockSetBack && age < maxAgeMs
  const isCached = listOwner === owner && isRecent
  return isCached ? { rows, option } : { rows: '', option: '' }
}

/**
 * Caches all rows of a list that the app has received so far. `option` is what the servers have sent about the whole
 * list, such as the number of ads. If the list was cached before and only gets more rows, its age still counts from the
 * first rows.
 */
export const cacheList = (owner: ListOwner, rows: string, option: string): void => {
  const isAlreadyCached = readCachedList(owner).rows !== ''
  if (!isAlreadyCached) session.listTime = `${Date.now()}`
  session.listOwner = owner
  session.listRows = rows
  session.listOption = option
}

/** Called whenever the cached list may be outdated, so that the next screen requests its rows again. */
export const clearListCache = (): void => {
  session.listRows = ''
  session.listOption = ''
}
