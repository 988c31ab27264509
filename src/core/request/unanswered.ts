// A write whose answer never came is neither done nor failed. So it is noted before it leaves, whatever takes the screen
// away meanwhile: the next one says so, and leads to where the person can look.
import { persistent, session } from '../storage/stores'
import { record } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import { screenOf } from '../wire/screenOf'

const note = record('<@>', 'person', 'account', 'place')
const noteOf = (place: string) =>
  note.write({ person: persistent.LS_CompteUser_ID, account: persistent.LS_CompteUser_IDCompteGeneral, place })
const placeOf = ({ text }: { text: string }) => screenOf(note.read(text).place) ?? ''

/** Those that screens before have left, and this one's. */
let notes = session.unanswered.split('\n').flatMap(text => (text ? { text } : []))

const keep = (next: typeof notes) => {
  notes = next
  session.unanswered = next.map(({ text }) => text).join('\n')
}

/** Notes a write that leaves now, and gives what its answer calls. */
export const noteOnItsWay = (place: ScreenName | '' = '') => {
  const own = { text: noteOf(place) }
  keep([...notes, own])
  return () => keep(notes.filter(other => other !== own))
}

/** Where to look for what this person had no answer to: '' where they see it anyway; undefined when there is nothing. */
export const unanswered = (here?: ScreenName): ScreenName | '' | undefined => {
  const places = notes.filter(one => one.text === noteOf(placeOf(one))).map(placeOf)
  // What has to be looked for elsewhere comes first.
  return places.find(place => place === here) ?? places.find(Boolean) ?? places[0]
}

/** They have been told, and are where they had to look. */
export const forgetUnanswered = (here: ScreenName) => keep(notes.filter(one => placeOf(one) && placeOf(one) !== here))
