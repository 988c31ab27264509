// A write whose answer never came is neither done nor failed. So it is noted before it leaves, whatever takes the screen
// away meanwhile, even the phone: the next screen says so, or leads to the place where the person can look.
import { atWork } from '../storage/own'
import { persistent } from '../storage/stores'
import { list, raw, record } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import { screenOf } from '../wire/screenOf'

const notation = list('\n', record('<@>', { whose: raw, place: raw, at: raw }))
type Note = ReturnType<typeof notation.read>[number]

const longestKept = 7 * 24 * 3600_000

/** Other screens of the shell write here, too. */
const notes = () =>
  notation.read(persistent.unanswered).filter(({ at }) => Math.abs(Date.now() - Number(at)) < longestKept)
const keep = (next: Note[]) => {
  persistent.unanswered = notation.write(next)
}

/** What is told to one person in one account stays untold in another. */
const isOwn = ({ whose }: Note) => whose === atWork()

/** Notes a write that leaves now, and gives what its answer calls. Without a place the next screen tells it, and that is all. */
export const noteOnItsWay = (place: ScreenName | '' = '') => {
  const at = `${Date.now()}`
  keep([...notes(), { whose: atWork(), place, at }])
  return () => keep(notes().filter(note => note.at !== at || note.place !== place))
}

/** Where to look for what this person had no answer to: '' where any screen tells it; undefined when there is nothing. */
export const unanswered = (here?: ScreenName): ScreenName | '' | undefined => {
  const places = notes().flatMap(note => (isOwn(note) ? (screenOf(note.place) ?? '') : []))
  return places.find(place => !place || place === here) ?? places[0]
}

/** Whether the screen with this address tells something that no later one does. */
export const isToldHere = (address = window.location.search) => {
  const here = screenOf(address.slice(1))
  return ['', here].includes(unanswered(here) ?? 'nothing')
}

/** They have been told, and are where they had to look. */
export const forgetUnanswered = (here: ScreenName) =>
  keep(notes().filter(note => !isOwn(note) || !['', here].includes(note.place)))

/** They go there to look. Should another screen open in its place, that one ends the note. */
export const lookFor = (place: ScreenName) =>
  keep(notes().map(note => (isOwn(note) && note.place === place ? { ...note, place: '' } : note)))
