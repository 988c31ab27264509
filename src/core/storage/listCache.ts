// Caches the last list that the user has seen, so that it appears immediately when they come back.
import type { ScreenName } from '../wire/screenNames'
import { session } from './stores'

/** Identifies a list by the name of its screen. If a screen has several lists, a second word distinguishes them. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Returns '' if another list is cached. */
export const readCachedList = (owner: ListOwner): string => (session.listOwner === owner ? session.listRows : '')

export const cacheList = (owner: ListOwner, rows: string): void => {
  session.listOwner = owner
  session.listRows = rows
}

/** Makes the next screen request the rows again, because they may be outdated. */
export const clearListCache = (): void => {
  session.listRows = ''
}
