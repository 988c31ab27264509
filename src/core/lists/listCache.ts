// Every paged list keeps what it has shown in the same place, so that coming back shows it at once. The name beside it
// tells whose list it is: another list's records would be read as this one's.
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/** The list's screen; with what it was asked for where one screen shows several lists. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Whoever comes back from a long call goes on where they were; later they find what others have changed meanwhile. */
const longestKept = 60 * 60_000

/** What the list kept, or '' when another list wrote last. */
export const readCachedList = (owner: ListOwner) => {
  const { listOwner: name, listRows: rows, listOption: option } = session
  // Below zero when the clock was set back.
  const age = Date.now() - Number(session.listTime)
  return name === owner && age >= 0 && age < longestKept ? { rows, option } : { rows: '', option: '' }
}

/** More of a list doesn't make the rows younger that were there before. */
export const cacheList = (owner: ListOwner, rows: string, option: string) => {
  if (!readCachedList(owner).rows) session.listTime = `${Date.now()}`
  session.listOwner = owner
  session.listRows = rows
  session.listOption = option
}

/** A home screen empties it, so that the next list asks for fresh records. */
export const clearListCache = () => {
  session.listRows = ''
  session.listOption = ''
}
