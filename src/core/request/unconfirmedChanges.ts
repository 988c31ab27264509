// Decides which screens tell the user that a change may not have been saved, because there was no clear response. If the
// user places an order, for example, and can check it in the list of orders:
//
//   other screens        show a notice, with a link to the list of orders (`screenToCheck`)
//   the list of orders   shows the notice for the last time
//
// Without `screenToCheck`, the notice appears only once.
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'
import { readOwnChanges, readUnconfirmedChanges, type UnconfirmedChange, updateOwnChanges } from './storedChanges'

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
