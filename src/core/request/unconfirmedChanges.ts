// Changes without a clear response: nobody knows whether the servers have saved them. Each change is recorded before it
// is sent, because the user may leave the screen, or the phone may end the app. A notice on the next screen then tells
// the user, or leads to the screen where they can check the change.

import { persistent } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { list, rawText, separatedFields, yesNo } from '../wire/codec'
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'

/** The `screenToCheck` of changes for which the user needn't open a certain screen. */
const anyScreen = ''

/** A change that may not have been saved. */
interface UnconfirmedChange {
  /** The user and the account that have sent the change. Nobody else sees the notice. */
  sender: string
  /** The screen where the user can check whether the change was saved. */
  screenToCheck: ScreenName | typeof anyScreen
  /** The time in milliseconds. It also identifies the change. */
  sentAt: string
  /** Whether a screen has already shown the notice. */
  wasShown: boolean
}

const changesCodec = list(
  '\n',
  separatedFields('<@>', { sender: rawText, screenToCheck: rawText, sentAt: rawText, wasShown: yesNo }),
)

/** True if the time is less than a week ago. A message about an older change would only confuse the user. */
export const isLessThanWeekOld = (time: string): boolean => Math.abs(Date.now() - Number(time)) < 7 * 24 * 3600_000

/** Reads the changes from the store each time, because other screens in the shell change them too. */
const readChanges = (): UnconfirmedChange[] =>
  changesCodec
    .read(persistent.unconfirmedChanges)
    .filter(({ sentAt }) => isLessThanWeekOld(sentAt))
    .map(change => ({ ...change, screenToCheck: toScreenName(change.screenToCheck) ?? anyScreen }))

const storeChanges = (changes: UnconfirmedChange[]) => {
  persistent.unconfirmedChanges = changesCodec.write(changes)
}

/** Whether the current user has sent the change, in the current account. */
const isOwn = ({ sender }: UnconfirmedChange) => sender === currentUserAndAccount()

/** Replaces each change of the current user by what `update` returns. Returning undefined removes the change. */
const updateOwnChanges = (update: (change: UnconfirmedChange) => UnconfirmedChange | undefined) =>
  storeChanges(
    readChanges()
      .map(change => (isOwn(change) ? update(change) : change))
      .filter(change => change !== undefined),
  )

/** Whether the user can check the change on this screen. */
const canBeCheckedOn = (screen: ScreenName | undefined, { screenToCheck }: UnconfirmedChange) =>
  screenToCheck === anyScreen || screenToCheck === screen

// ---- Recording a change ----

/**
 * Records a change as unconfirmed, right before it is sent. `screenToCheck` is the screen where the user can see whether
 * the change was saved. Returns the id of the record, for `removeUnconfirmedChange`.
 */
export const recordUnconfirmedChange = (screenToCheck: ScreenName | '' = anyScreen): string => {
  const sentAt = `${Date.now()}`
  storeChanges([...readChanges(), { sender: currentUserAndAccount(), screenToCheck, sentAt, wasShown: false }])
  return sentAt
}

/** Called when it is clear whether a change was saved. */
export const removeUnconfirmedChange = (id: string): void =>
  storeChanges(readChanges().filter(({ sentAt }) => sentAt !== id))

// ---- Showing the notice ----

/**
 * Returns the screen where the user can check an unconfirmed change, or '' if any screen will do. Returns undefined if
 * there is no unconfirmed change.
 */
export const findScreenToCheckChange = (currentScreen?: ScreenName): ScreenName | '' | undefined => {
  const screens = readChanges()
    .filter(isOwn)
    .map(({ screenToCheck }) => screenToCheck)
  // If there are several changes, those that the user can check here come first.
  if (currentScreen && screens.includes(currentScreen)) return currentScreen
  // A notice without a link disappears once it was shown, so it comes before those with a link.
  return screens.includes(anyScreen) ? anyScreen : screens[0]
}

/** Whether the screen at this address has to show the notice that a change may not have been saved. */
export const mustShowUnconfirmedChange = (screenAddress = window.location.search): boolean => {
  // Without the "?" at its beginning, the address is the name of the screen.
  const screen = toScreenName(screenAddress.slice(1))
  return readChanges().some(change => isOwn(change) && (!change.wasShown || canBeCheckedOn(screen, change)))
}

/** Called when a screen has shown the notice. Removes the changes that the user can check on this screen. */
export const markUnconfirmedChangesAsShown = (screen: ScreenName): void =>
  updateOwnChanges(change => (canBeCheckedOn(screen, change) ? undefined : { ...change, wasShown: true }))

/** Called when a screen can't be opened. The next screen then shows its notice, without a link to the unopened screen. */
export const deferUnconfirmedChangeNotice = (unopenedScreen: ScreenName): void =>
  updateOwnChanges(change =>
    change.screenToCheck === unopenedScreen ? { ...change, screenToCheck: anyScreen } : change,
  )

/**
 * Called by the page of an item, where the user can check a change of the item as well as on these lists. The notice
 * then needs no link to a list.
 */
export const letUserCheckChangeHere = (insteadOfLists: (string | undefined)[]): void =>
  updateOwnChanges(change => {
    // If another screen has shown the notice before, the user hasn't come straight from the change. So this page may
    // show another item.
    if (change.wasShown || !insteadOfLists.includes(change.screenToCheck)) return change
    return { ...change, screenToCheck: anyScreen }
  })
