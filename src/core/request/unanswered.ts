// A write whose answer never came is neither done nor failed. So it is noted before it leaves, whatever takes the screen
// away meanwhile, even the phone: the next screen says so, or leads to the place where the person can look.

import { persistent } from '../storage/stores'
import { signedInAs } from '../storage/userStorage'
import { list, raw, record, yesNo } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { screenOf } from '../wire/screenOf'

type Note = { whose: string; place: ScreenName | ''; at: string; isTold: boolean }
const codec = list('\n', record('<@>', { whose: raw, place: raw, at: raw, isTold: yesNo }))

/** What was told too late would only puzzle. */
export const isRecent = (at: string) => Math.abs(Date.now() - Number(at)) < 7 * 24 * 3600_000

/** Other screens of the shell write here, too. */
const notes = (): Note[] =>
  codec
    .read(persistent.unansweredWrites)
    .filter(({ at }) => isRecent(at))
    .map(note => ({ ...note, place: screenOf(note.place) ?? '' }))
const keep = (next: Note[]) => {
  persistent.unansweredWrites = codec.write(next)
}

/** What is told to one person in one account stays untold in another. */
const isOwn = ({ whose }: Note) => whose === signedInAs()

const changeOwn = (by: (note: Note) => Note | []) => keep(notes().flatMap(note => (isOwn(note) ? by(note) : note)))

/** The next screen tells what has no place, and that is all. */
const isToldOn = (here: ScreenName | undefined, { place }: Note) => !place || place === here

/** Notes a write that leaves now, and gives what its answer calls. */
export const noteOnItsWay = (place: ScreenName | '' = '') => {
  const at = `${Date.now()}`
  keep([...notes(), { whose: signedInAs(), place, at, isTold: false }])
  return () => keep(notes().filter(note => note.at !== at))
}

/** Where to look for what this person had no answer to, here before elsewhere: '' where any screen tells it. */
export const screenToCheck = (here?: ScreenName) => {
  const places = notes().flatMap(note => (isOwn(note) ? note.place : []))
  return places.find(place => place === here) ?? places.find(place => !place) ?? places[0]
}

/** Whether the screen with this address tells something for the first time, or the last. */
export const hasUnansweredNotice = (address = window.location.search) => {
  const here = screenOf(address.slice(1))
  return notes().some(note => isOwn(note) && (!note.isTold || isToldOn(here, note)))
}

/** They have been told, and are where they had to look. */
export const forgetUnanswered = (here: ScreenName) =>
  changeOwn(note => (isToldOn(here, note) ? [] : { ...note, isTold: true }))

/** Whoever wanted to look here was led elsewhere: that screen tells it, and ends it. */
export const tellOnNextScreen = (here: ScreenName) =>
  changeOwn(note => (note.place === here ? { ...note, place: '' } : note))

/** Whoever comes straight back to what they changed sees how it stands, and has to look in none of these lists. */
export const forgetScreensToCheck = (lists: (ScreenName | undefined)[]) =>
  changeOwn(note => (!note.isTold && note.place && lists.includes(note.place) ? { ...note, place: '' } : note))
