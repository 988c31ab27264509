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
  /** The screen where the user can check the write, or '' if any screen can show the note. */
  screenToCheck: ScreenName | ''
  sentAt: string
  /** Whether a screen has already shown the note. */
  isShown: boolean
}

const notesCodec = list(
  '\n',
  record('<@>', { owner: rawText, screenToCheck: rawText, sentAt: rawText, isShown: yesNo }),
)

/** True for a week. A later message would only confuse the user. */
export const isRecent = (time: string) => Math.abs(Date.now() - Number(time)) < 7 * 24 * 3600_000

/** Reads the notes from the store each time, because other screens in the shell change them too. */
const readNotes = (): Note[] =>
  notesCodec
    .read(persistent.unansweredWrites)
    .filter(({ sentAt }) => isRecent(sentAt))
    .map(note => ({ ...note, screenToCheck: screenOf(note.screenToCheck) ?? '' }))

const storeNotes = (notes: Note[]) => {
  persistent.unansweredWrites = notesCodec.write(notes)
}

const isOwn = ({ owner }: Note) => owner === currentUserAndAccount()

/** Replaces each note of the current user by the result of `change`. An empty list removes the note. */
const changeOwnNotes = (change: (note: Note) => Note | []) =>
  storeNotes(readNotes().flatMap(note => (isOwn(note) ? change(note) : note)))

/** Whether the note can be removed once this screen has shown it. */
const isSettledOn = (screen: ScreenName | undefined, { screenToCheck }: Note) =>
  screenToCheck === '' || screenToCheck === screen

/** Notes a write that is about to be sent. Returns a function that removes the note once there is a response. */
export const noteUnanswered = (screenToCheck: ScreenName | '' = '') => {
  const sentAt = `${Date.now()}`
  storeNotes([...readNotes(), { owner: currentUserAndAccount(), screenToCheck, sentAt, isShown: false }])
  return () => storeNotes(readNotes().filter(note => note.sentAt !== sentAt))
}

/**
 * Returns the screen where the user can check an unanswered write, if possible the current one. Returns '' if any
 * screen can tell the user, and undefined if there is nothing to check.
 */
export const findScreenToCheck = (currentScreen?: ScreenName) => {
  const screens = readNotes()
    .filter(isOwn)
    .map(({ screenToCheck }) => screenToCheck)
  if (currentScreen && screens.includes(currentScreen)) return currentScreen
  return screens.includes('') ? '' : screens[0]
}

/** Whether the screen at this address has to show a note. */
export const hasUnansweredNotice = (address = window.location.search) => {
  const screen = screenOf(address.slice(1))
  return readNotes().some(note => isOwn(note) && (!note.isShown || isSettledOn(screen, note)))
}

/** Called when a screen has shown the notes. Removes those that are settled there. */
export const markNotesAsShown = (screen: ScreenName) =>
  changeOwnNotes(note => (isSettledOn(screen, note) ? [] : { ...note, isShown: true }))

/** Called when a screen can't be opened. The next screen shows its notes instead, and then removes them. */
export const showNotesOnNextScreen = (screen: ScreenName) =>
  changeOwnNotes(note => (note.screenToCheck === screen ? { ...note, screenToCheck: '' } : note))

/** Called by a screen that shows the changed item, so that the user needn't check these lists as well. */
export const removeScreensToCheck = (lists: (ScreenName | undefined)[]) =>
  changeOwnNotes(note => {
    const isInList = note.screenToCheck !== '' && lists.includes(note.screenToCheck)
    return isInList && !note.isShown ? { ...note, screenToCheck: '' } : note
  })
