// Notes about writes without a response: nobody knows whether they were carried out. Each write is noted before it is
// sent, because the user may leave the screen, or the phone may end the app. The next screen then tells the user, or
// leads to the screen where they can check.

import { persistent } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { list, rawText, separatedFields, yesNo } from '../wire/codec'
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'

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
  separatedFields('<@>', { owner: rawText, screenToCheck: rawText, sentAt: rawText, isShown: yesNo }),
)

/** True if the time is less than a week ago. A message about an older write would only confuse the user. */
export const isLessThanWeekOld = (time: string): boolean => Math.abs(Date.now() - Number(time)) < 7 * 24 * 3600_000

/** Reads the notes from the store each time, because other screens in the shell change them too. */
const readNotes = (): Note[] =>
  notesCodec
    .read(persistent.unansweredWrites)
    .filter(({ sentAt }) => isLessThanWeekOld(sentAt))
    .map(note => ({ ...note, screenToCheck: toScreenName(note.screenToCheck) ?? '' }))

const storeNotes = (notes: Note[]) => {
  persistent.unansweredWrites = notesCodec.write(notes)
}

/** Whether the current user has sent the write, in the current account. */
const isOwn = ({ owner }: Note) => owner === currentUserAndAccount()

/** Replaces each note of the current user by what `change` returns. Returning an empty list removes the note. */
const changeOwnNotes = (change: (note: Note) => Note | []) =>
  storeNotes(readNotes().flatMap(note => (isOwn(note) ? change(note) : note)))

/** Whether a note can be removed once this screen has shown it, because the user can check the write there. */
const isSettledOn = (screen: ScreenName | undefined, { screenToCheck }: Note) =>
  screenToCheck === '' || screenToCheck === screen

/**
 * Notes that there is no response to a write, right before it is sent. Returns a function that removes the note: call
 * it when the response has arrived. `screenToCheck` is the screen where the user can see whether the write was carried
 * out.
 */
export const recordUnconfirmedChange = (screenToCheck: ScreenName | '' = ''): (() => void) => {
  // The time also identifies the note.
  const sentAt = `${Date.now()}`
  storeNotes([...readNotes(), { owner: currentUserAndAccount(), screenToCheck, sentAt, isShown: false }])
  return () => storeNotes(readNotes().filter(note => note.sentAt !== sentAt))
}

/**
 * Returns the screen where the user can check a write without a response. If there are several, prefers the current
 * screen. Returns '' if a message on any screen is enough, and undefined if there is nothing to check.
 */
export const findScreenToCheckChange = (currentScreen?: ScreenName) => {
  const screens = readNotes()
    .filter(isOwn)
    .map(({ screenToCheck }) => screenToCheck)
  if (currentScreen && screens.includes(currentScreen)) return currentScreen
  return screens.includes('') ? '' : screens[0]
}

/** Whether the screen at this address has to say that there was no response to a write. */
export const mustShowUnconfirmedChange = (address = window.location.search): boolean => {
  // Without the "?" at its beginning, the address is the name of the screen.
  const screen = toScreenName(address.slice(1))
  return readNotes().some(note => isOwn(note) && (!note.isShown || isSettledOn(screen, note)))
}

/** Called when a screen has shown the notes. Removes those that are settled there. */
export const markUnconfirmedChangesAsShown = (screen: ScreenName): void =>
  changeOwnNotes(note => (isSettledOn(screen, note) ? [] : { ...note, isShown: true }))

/** Called when a screen can't be opened. The next screen shows its notes instead, and then removes them. */
export const deferUnconfirmedChangeNotice = (screen: ScreenName): void =>
  changeOwnNotes(note => (note.screenToCheck === screen ? { ...note, screenToCheck: '' } : note))

/**
 * Called by a screen that shows the changed item, so that the user needn't open these lists to check the change. From
 * then on, any screen can show the note.
 */
export const removeNoticeLinksToScreens = (lists: (ScreenName | undefined)[]): void =>
  changeOwnNotes(note => {
    const isInList = note.screenToCheck !== '' && lists.includes(note.screenToCheck)
    return isInList && !note.isShown ? { ...note, screenToCheck: '' } : note
  })
