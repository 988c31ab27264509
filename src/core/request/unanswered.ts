// Notes about writes without a response: nobody knows whether they were carried out. Each write is noted before it is
// sent, because the user may leave the screen, or the phone may end the app. The next screen then tells the user, or
// leads to the screen where they can check.

import { persistent } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { list, rawText, record, yesNo } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { screenOf } from '../wire/screenOf'

interface Note {
  /** The user and the account that sent the write. Nobody else sees the note. */
  owner: string
  /** The screen where the user can check the write. If it is '', any screen can tell the user. */
  place: ScreenName | ''
  sentAt: string
  /** Whether a screen has already told the user. */
  isTold: boolean
}

const codec = list('\n', record('<@>', { owner: rawText, place: rawText, sentAt: rawText, isTold: yesNo }))

/** True for a week. A later message would only confuse the user. */
export const isRecent = (time: string) => Math.abs(Date.now() - Number(time)) < 7 * 24 * 3600_000

/** Reads the notes from the store each time, because other screens in the shell change them too. */
const readNotes = (): Note[] =>
  codec
    .read(persistent.unansweredWrites)
    .filter(({ sentAt }) => isRecent(sentAt))
    .map(note => ({ ...note, place: screenOf(note.place) ?? '' }))

const storeNotes = (notes: Note[]) => {
  persistent.unansweredWrites = codec.write(notes)
}

const isOwn = ({ owner }: Note) => owner === currentUserAndAccount()

/** Replaces each note of the current user by the result of `change`. An empty list removes the note. */
const changeOwnNotes = (change: (note: Note) => Note | []) =>
  storeNotes(readNotes().flatMap(note => (isOwn(note) ? change(note) : note)))

/** Whether a note is settled once this screen has shown it. */
const isSettledOn = (screen: ScreenName | undefined, { place }: Note) => place === '' || place === screen

/** Notes a write that is about to be sent. Returns a function that removes the note once there is a response. */
export const noteUnanswered = (place: ScreenName | '' = '') => {
  const sentAt = `${Date.now()}`
  storeNotes([...readNotes(), { owner: currentUserAndAccount(), place, sentAt, isTold: false }])
  return () => storeNotes(readNotes().filter(note => note.sentAt !== sentAt))
}

/**
 * Returns the screen where the user can check an unanswered write, if possible the current one. Returns '' if any
 * screen can tell the user, and undefined if there is nothing to check.
 */
export const screenToCheck = (currentScreen?: ScreenName) => {
  const places = readNotes()
    .filter(isOwn)
    .map(({ place }) => place)
  if (currentScreen && places.includes(currentScreen)) return currentScreen
  return places.includes('') ? '' : places[0]
}

/** Whether the screen at this address has to tell the user about an unanswered write. */
export const hasUnansweredNotice = (address = window.location.search) => {
  const screen = screenOf(address.slice(1))
  return readNotes().some(note => isOwn(note) && (!note.isTold || isSettledOn(screen, note)))
}

/** Called when a screen has shown the notes. Removes those that are settled there, and marks the others as told. */
export const forgetUnanswered = (screen: ScreenName) =>
  changeOwnNotes(note => (isSettledOn(screen, note) ? [] : { ...note, isTold: true }))

/** Called when a screen can't be opened. The next screen shows its notes instead, and then removes them. */
export const tellOnNextScreen = (screen: ScreenName) =>
  changeOwnNotes(note => (note.place === screen ? { ...note, place: '' } : note))

/** Called by a screen that shows the changed item, so that the user needn't check these lists as well. */
export const forgetScreensToCheck = (lists: (ScreenName | undefined)[]) =>
  changeOwnNotes(note => (!note.isTold && note.place && lists.includes(note.place) ? { ...note, place: '' } : note))
