// Every paged list keeps what it has shown in the same place, so that coming back shows it at once. The name beside it
// tells whose list it is: another list's records would be read as this one's.
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/** The list's screen; with what it was asked for where one screen shows several lists. */
export type ListOwner = ScreenName | `${ScreenName} ${string}`

/** Whoever comes back from a long call goes on where they were; later they find what others have changed meanwhile. */
const longestKept = 60 * 60_000

/** What the list kept, or '' when another list wrote last. */
export const keptList = (owner: ListOwner) => {
  const { PAGEAUTOLODING_name: name, PAGEAUTOLODING_list: rows, PAGEAUTOLODING_option: option } = session
  // Below zero when the clock was set back.
  const age = Date.now() - Number(session.PAGEAUTOLODING_at)
  return name === owner && age >= 0 && age < longestKept ? { rows, option } : { rows: '', option: '' }
}

/** More of a list doesn't make the rows younger that were there before. */
export const keepList = (owner: ListOwner, rows: string, option: string) => {
  if (!keptList(owner).rows) session.PAGEAUTOLODING_at = `${Date.now()}`
  session.PAGEAUTOLODING_name = owner
  session.PAGEAUTOLODING_list = rows
  session.PAGEAUTOLODING_option = option
}

/** A home screen empties it, so that the next list asks for fresh records. */
export const forgetList = () => {
  session.PAGEAUTOLODING_list = ''
  session.PAGEAUTOLODING_option = ''
}
