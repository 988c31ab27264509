// The notice on later screens that a change may not have been saved, because its own screen closed before that was clear.
//
// If the user can check the change on another screen, for example an order in the list of orders, all screens show the
// notice with a link to that list (`screenToCheck`), until the list itself has shown it. Otherwise, the notice appears only
// once.
import { openShell } from '../back'
import { redrawScreen } from '../draw'
import { loadOrReloadScreen, openScreen, reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { type Codec, list, rawText, separatedFields, yesNo } from '../wire/codec'
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'
import { isOutsideShell, placements, screenContext } from './screenContext'

/**
 * A message about an older change would only confuse the user. If the phone's clock was set back, the difference is
 * negative.
 */
export const isLessThanWeekOld = (time: string): boolean => Math.abs(Date.now() - Number(time)) < 7 * 24 * 3600_000

// ---- Once the change is sent ----

export interface UnconfirmedChange {
  /** The user who sent the change, and their account. Nobody else sees the notice. */
  sender: string
  /** The screen where the user can check whether the change was saved. Without it, the notice appears only once. */
  screenToCheck?: ScreenName
  /** In milliseconds. This time also identifies the change. */
  sentAt: string
  /** Whether a screen has already shown the notice. */
  wasShown: boolean
}

const optionalScreenName: Codec<ScreenName | undefined> = { read: toScreenName, write: name => name ?? '' }

const changesCodec = list(
  '\n',
  separatedFields('<@>', { sender: rawText, screenToCheck: optionalScreenName, sentAt: rawText, wasShown: yesNo }),
)

/** Returns the stored changes of the last week. They aren't cached, because several open screens can change them. */
const readUnconfirmedChanges = (): UnconfirmedChange[] =>
  changesCodec.read(persistent.unconfirmedChanges).filter(({ sentAt }) => isLessThanWeekOld(sentAt))

const storeChanges = (changes: UnconfirmedChange[]) => {
  persistent.unconfirmedChanges = changesCodec.write(changes)
}

/** The next screen tells the user about this change. Returns a function that removes the notice again. */
export const recordUnconfirmedChange = (screenToCheck?: ScreenName): (() => void) => {
  const sentAt = `${Date.now()}`
  storeChanges([
    ...readUnconfirmedChanges(),
    { sender: currentUserAndAccount(), screenToCheck, sentAt, wasShown: false },
  ])
  return () => storeChanges(readUnconfirmedChanges().filter(change => change.sentAt !== sentAt))
}

// ---- Without a clear response ----

/** Reloads the current screen, or opens the shell if this screen has replaced it, as the camera does. */
export const reloadScreenOrReturnToShell = (): void => {
  // The name of the screen that the shell last displayed is still stored.
  const hasReplacedShell = isOutsideShell(screenContext.placement) && session.contentScreen !== ''
  // Reloading the camera, for example, would take another photo.
  if (hasReplacedShell) openShell()
  else reloadScreen()
}

/** Opens the screen where the user can check whether a change was saved. By default, this is the current screen. */
export const openScreenToCheckChange = (screenToCheck?: ScreenName): void => {
  const isInContentFrame = screenContext.placement === placements.framed
  if (screenToCheck) openScreen(screenToCheck, { target: isInContentFrame ? 'content' : 'here' })
  else reloadScreenOrReturnToShell()
}

// ---- On later screens ----

/** The notice on the current screen. */
export let changeNotice: unknown

/**
 * If there was no response to an earlier change, shows a notice, with a button that opens the screen where the user can
 * check the change.
 */
export const showUnconfirmedChange = async (currentScreen: ScreenName, loaded: Promise<void>): Promise<void> => {
  const change = findUnconfirmedChange(currentScreen)
  if (!change) return
  // Read these now: the notice isn't about changes that the user sends while the data loads.
  const shownChanges = readUnconfirmedChanges()
  const { unconfirmedChangeNotice } = await loadOrReloadScreen(import('./unconfirmedChangeNotice'))
  // There is no button if the user can check the change on the current screen.
  const screenOfButton = change.screenToCheck === currentScreen ? undefined : change.screenToCheck
  changeNotice = unconfirmedChangeNotice(screenOfButton)
  redrawScreen()
  // The notice only counts as shown once the data has loaded, so it appears again if the user leaves earlier.
  await loaded
  markUnconfirmedChangesAsShown(currentScreen, shownChanges)
}

const isOwn = ({ sender }: UnconfirmedChange) => sender === currentUserAndAccount()

const readOwnChanges = (): UnconfirmedChange[] => readUnconfirmedChanges().filter(isOwn)

/** Replaces each of the current user's changes with the result of `update`. Removes it if the result is undefined. */
const updateOwnChanges = (update: (change: UnconfirmedChange) => UnconfirmedChange | undefined): void =>
  storeChanges(
    readUnconfirmedChanges()
      .map(change => (isOwn(change) ? update(change) : change))
      .filter(change => change !== undefined),
  )

/** Whether this is the last screen that shows the notice about the change. */
const isLastToShowNotice = (screen: ScreenName | undefined, { screenToCheck }: UnconfirmedChange) =>
  screenToCheck === undefined || screenToCheck === screen

/** Returns the change that the notice on this screen is about, if any. */
export const findUnconfirmedChange = (currentScreen?: ScreenName): UnconfirmedChange | undefined => {
  const changes = readOwnChanges()
  const changeToCheckHere = changes.find(({ screenToCheck }) => screenToCheck === currentScreen)
  const changeWithoutLink = changes.find(({ screenToCheck }) => !screenToCheck)
  // The notice about a change without a link appears only once, so this change comes before those for other screens.
  return changeToCheckHere ?? changeWithoutLink ?? changes[0]
}

/**
 * Whether this screen shows a notice for the first or the last time, so that nothing may cover it or scroll it away.
 * `screenAddress` is a "?" and the name of the screen.
 */
export const mustShowUnconfirmedChange = (screenAddress = window.location.search): boolean => {
  const screen = toScreenName(screenAddress.slice(1))
  return readOwnChanges().some(change => !change.wasShown || isLastToShowNotice(screen, change))
}

/** Called when a screen has shown the notice about these changes, or about all changes by default. */
export const markUnconfirmedChangesAsShown = (screen: ScreenName, shownChanges = readUnconfirmedChanges()): void =>
  updateOwnChanges(change => {
    const wasShownHere = shownChanges.some(({ sentAt }) => sentAt === change.sentAt)
    if (!wasShownHere) return change
    return isLastToShowNotice(screen, change) ? undefined : { ...change, wasShown: true }
  })

const removeLinks = (isAffected: (change: UnconfirmedChange) => boolean) =>
  updateOwnChanges(change => (isAffected(change) ? { ...change, screenToCheck: undefined } : change))

/** Called when a screen can't be opened, so that later notices don't link to it. */
export const removeLinksToUnopenedScreen = (unopenedScreen: ScreenName): void =>
  removeLinks(({ screenToCheck }) => screenToCheck === unopenedScreen)

/**
 * Called when the page of an item opens, because this page already shows whether the user's last change to the item was
 * saved. New notices then needn't link to the lists of items.
 */
export const removeNoticeLinks = (listScreens: (string | undefined)[]): void =>
  // If an earlier screen has already shown the notice, it may be about another item, which this page doesn't show.
  removeLinks(({ wasShown, screenToCheck }) => !wasShown && listScreens.includes(screenToCheck))

/** Called when the user has saved or discarded something. Keeps the notice if there is still a change to check. */
export const hideSettledChangeNotice = (): void => {
  if (!findUnconfirmedChange()) changeNotice = undefined
}
