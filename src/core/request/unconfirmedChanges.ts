// Notes about changes without a response: nobody knows whether the servers have saved them. Each change is noted before
// it is sent, because the user may leave the screen, or the phone may end the app. The next screen then tells the user,
// or leads to the screen where they can check.

import { persistent } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { list, rawText, separatedFields, yesNo } from '../wire/codec'
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'

/** A note about one change without a response. */
interface Note {
  /** The user and the account that sent the change. Nobody else sees the note. */
  owner: string
  /** The screen where the user can check the change, or '' if they needn't open a certain screen for that. */
  screenToCheck: ScreenName | ''
  sentAt: string
  /** Whether a screen has already told the user. */
  isShown: boolean
}

const notesCodec = list(
  '\n',
  separatedFields('<@>', { owner: rawText, screenToCheck: rawText, sentAt: rawText, isShown: yesNo }),
)

/** True if the time is less than a week ago. A message about an older change would only confuse the user. */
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

/** Whether the current user has sent the change, in the current account. */
const isOwn = ({ owner }: Note) => owner === currentUserAndAccount()

/** Replaces each note of the current user by what `change` returns. Returning an empty list removes the note. */
const changeOwnNotes = (change: (note: Note) => Note | []) =>
  storeNotes(readNotes().flatMap(note => (isOwn(note) ? change(note) : note)))

/** Whether a note can be removed once this screen has shown it, because the user can check the change there. */
const isSettledOn = (screen: ScreenName | undefined, { screenToCheck }: Note) =>
  screenToCheck === '' || screenToCheck === screen

/**
 * Called right before a change is sent. Stores a note that it may not have been saved, which the next screen shows if
 * the user leaves this one too early. Returns a function that removes the note: call it when the response has arrived.
 * `screenToCheck` is the screen where the user can see whether the change was saved.
 */
export const recordUnconfirmedChange = (screenToCheck: ScreenName | '' = ''): (() => void) => {
  // The time also identifies the note.
  const sentAt = `${Date.now()}`
  storeNotes([...readNotes(), { owner: currentUserAndAccount(), screenToCheck, sentAt, isShown: false }])
  return () => storeNotes(readNotes().filter(note => note.sentAt !== sentAt))
}

/**
 * Returns undefined if there was a response to each of the user's changes. Otherwise, returns the screen where the user
 * can check a change, or '' if they needn't open a certain screen for that.
 */
export const findScreenToCheckChange = (currentScreen?: ScreenName): ScreenName | '' | undefined => {
  const screens = readNotes()
    .filter(isOwn)
    .map(({ screenToCheck }) => screenToCheck)
  // If there are several changes, those that the user can check here come first.
  if (currentScreen && screens.includes(currentScreen)) return currentScreen
  // A message without a link disappears once it was shown, so it comes before those with a link.
  return screens.includes('') ? '' : screens[0]
}

/** Whether the screen at this address has to tell the user that there was no response to a change. */
export const mustShowUnconfirmedChange = (screenAddress = window.location.search): boolean => {
  // Without the "?" at its beginning, the address is the name of the screen.
  const screen = toScreenName(screenAddress.slice(1))
  return readNotes().some(note => isOwn(note) && (!note.isShown || isSettledOn(screen, note)))
}

/** Called when a screen has shown the notes. Removes those that are settled there. */
export const markUnconfirmedChangesAsShown = (screen: ScreenName): void =>
  changeOwnNotes(note => (isSettledOn(screen, note) ? [] : { ...note, isShown: true }))

/** Called when a screen can't be opened. The next screen shows its notes instead, and then removes them. */
export const deferUnconfirmedChangeNotice = (unopenedScreen: ScreenName): void =>
  changeOwnNotes(note => (note.screenToCheck === unopenedScreen ? { ...note, screenToCheck: '' } : note))

/**
 * Called by a screen that shows whether an item was changed. Notes that ask the user to check this on one of the given
 * screens no longer do so: the current screen shows them without a link, and then removes them.
 */
export const removeNoticeLinksToScreens = (screens: (ScreenName | undefined)[]): void =>
  changeOwnNotes(note => {
    // If another screen has shown the note before, the user hasn't come straight from the change. The note may then be
    // about another item, so it keeps its link.
    const mayBeAboutOtherItem = note.isShown
    const hasLink = note.screenToCheck !== '' && screens.includes(note.screenToCheck)
    return hasLink && !mayBeAboutOtherItem ? { ...note, screenToCheck: '' } : note
  })
