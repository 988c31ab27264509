// Remembers the screens that the user opened on the way to the current one, and how far each was scrolled. If a screen opens
// again, its earlier visit and all later ones are removed:
//
//   The user opens      visits
//   a list              list
//   one of its items    list, item
//   the list again      list
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'

export interface ScrollPosition {
  /** How far the page is scrolled, in pixels. */
  scrolled: number
  /**
   * The card that the user has tapped in a list, and its position in the window. Undefined if the user has tapped anything
   * else, because `scrolled` is then enough to restore the position.
   */
  opened: { id: string; left: number; top: number } | undefined
}

/** Don't rename the properties: they are stored, and after an update, the app still has to read them. */
export interface Visit extends ScrollPosition {
  screen: string
  /** The selected catalogue, because the same screen can show the catalogues of several laboratories. */
  choice: string
}

const visits: Visit[] = JSON.parse(session.scrollPositions || '[]')

window.addEventListener('pagehide', () => {
  // Store the visits in case the shell opens again, for example after a lost connection. If the user has left the account,
  // delete them.
  session.scrollPositions = persistent.accountAccess && JSON.stringify(visits)
})

let previousScreenParams = session.screenParams

/** Whether the same screen has opened again, after a reload or with another catalogue. */
const hasReopened = ({ screen, choice }: Visit) => {
  const previous = visits.at(-1)
  if (previous?.screen !== screen) return false
  // With other parameters, the screen shows another item.
  const hasReloaded = previousScreenParams === session.screenParams
  // The user may have seen the other laboratory's catalogue before.
  const hasSwitchedCatalogue = previous.choice !== choice
  return hasReloaded || hasSwitchedCatalogue
}

/** Adds a visit to the screen that has just opened. If the user has returned to it, also returns where they left it. */
export const addVisit = (screen: string, scrolled: number) => {
  const visit: Visit = { screen, choice: session.selectedCatalogue, scrolled, opened: undefined }
  const shell = mainWindow()
  const isReturning = shell.isReturning === true || hasReopened(visit)
  // The flag was set when the user went back. It must not apply to the next screen, too.
  shell.isReturning = false
  previousScreenParams = session.screenParams
  const earlierIndex = visits.findIndex(earlier => earlier.screen === screen && earlier.choice === visit.choice)
  const earlierVisit = visits[earlierIndex]
  // Also forget the screens that were opened from there: the user has left them.
  if (earlierVisit) visits.splice(earlierIndex)
  visits.push(visit)
  return { visit, positionToRestore: isReturning ? earlierVisit : undefined }
}
