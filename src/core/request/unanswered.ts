// A write whose answer never came is neither done nor failed. So it is noted before it leaves, whatever takes the screen
// away meanwhile: the next one says so, and leads to where the person can look.
import { persistent, session } from '../storage/stores'
import { record } from '../wire/forms'
import { type ScreenName, screenOf } from '../wire/screenNames'

const note = record('<@>', 'person', 'account', 'place')
const noteOf = (place: string) =>
  note.write({ person: persistent.LS_CompteUser_ID, account: persistent.LS_CompteUser_IDCompteGeneral, place })

/** One that a screen before has left, and this one's. */
let notes = [{ text: session.unanswered }].filter(({ text }) => text)

const keep = (next: typeof notes) => {
  notes = next
  // What has to be looked for elsewhere comes first.
  session.unanswered = (notes.find(({ text }) => note.read(text).place) ?? notes[0])?.text ?? ''
}

/** Notes a write that leaves now, and gives what its answer calls. */
export const isOnItsWay = (place: ScreenName | '' = '') => {
  const own = { text: noteOf(place) }
  keep([...notes, own])
  return () => keep(notes.filter(other => other !== own))
}

/** Where to look for what this person had no answer to: '' where they see it anyway; undefined when there is nothing. */
export const unanswered = (): ScreenName | '' | undefined => {
  const { place } = note.read(session.unanswered)
  return session.unanswered === noteOf(place) ? (screenOf(place) ?? '') : undefined
}

/** They have been told, and have been where they had to look. */
export const forgetUnanswered = () => keep(notes.filter(({ text }) => text !== session.unanswered))
