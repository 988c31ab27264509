// A write whose answer never came is neither done nor failed. So it is noted before it leaves, whatever takes the screen
// away meanwhile: the next one says so, and leads to where the person can look. What has to be looked for elsewhere is
// still told when the phone has ended the app.
import { makeid } from '../formats/ids'
import { persistent, session } from '../storage/stores'
import { record } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import { screenOf } from '../wire/screenOf'

const note = record('<@>', 'person', 'account', 'place', 'at')
const own = (place: string, at = '') =>
  note.write({ person: persistent.LS_CompteUser_ID, account: persistent.LS_CompteUser_IDCompteGeneral, place, at })

/** Other screens of the shell write here, too. */
const notes = () => `${session.unanswered}\n${persistent.unanswered}`.split('\n').filter(Boolean)
const placeOf = (text: string) => screenOf(note.read(text).place) ?? ''

const keep = (next: string[]) => {
  session.unanswered = next.filter(text => !placeOf(text)).join('\n')
  persistent.unanswered = next.filter(placeOf).join('\n')
}

/** Notes a write that leaves now, and gives what its answer calls. */
export const noteOnItsWay = (place: ScreenName | '' = '') => {
  const left = own(place, makeid(8))
  keep([...notes(), left])
  return () => keep(notes().filter(text => text !== left))
}

/** Where to look for what this person had no answer to: '' where they see it anyway; undefined when there is nothing. */
export const unanswered = (here?: ScreenName): ScreenName | '' | undefined => {
  const places = notes().flatMap(text => (text.startsWith(own(placeOf(text))) ? placeOf(text) : []))
  // What has to be looked for elsewhere comes first.
  return places.find(place => place === here) ?? places.find(Boolean) ?? places[0]
}

/** They have been told, and are where they had to look. */
export const forgetUnanswered = (here: ScreenName) =>
  keep(notes().filter(text => placeOf(text) && placeOf(text) !== here))
