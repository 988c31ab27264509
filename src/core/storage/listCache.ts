// Caches the last list that the user has seen, so that it appears immediately when they come back.
import type { ScreenName } from '../wire/screenNames'
import { session } from './stores'

/** Identifies a list by the name of its screen. If a screen has several lists, a second word distinguishes them. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Long enough to come back to the list after a phone call. Later, users probably want to see new data. */
const maxAgeMs = 60 * 60_000

/** Both values are '' if another list is cached, or if the rows are too old. `option` describes the whole list. */
export const readCachedList = (owner: ListOwner) => {
  const age = Date.now() - Number(session.listTime)
  // The age is negative if the clock was set back.
  const isCached = session.listOwner === owner && age >= 0 && age < maxAgeMs
  return isCached ? { rows: session.listRows, option: session.listOption } : { rows: '', option: '' }
}

export const cacheList = (owner: ListOwner, rows: string, option: string): void => {
  // Adding rows to a cached list doesn't reset its age.
  if (readCachedList(owner).rows === '') session.listTime = `${Date.now()}`
  session.listOwner = owner
  session.listRows = rows
  session.listOption = option
}

/** Makes the next screen request the rows again, because they may be outdated. */
export const clearListCache = (): void => {
  session.listRows = ''
  session.listOption = ''
}
