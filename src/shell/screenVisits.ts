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

export interface Visit extends ScrollPosition {
  screen: string
  /** The same screen can show the catalogues of several laboratories. */
  catalogue: string
}

/** Don't rename these properties, because after an update, the app still has to read them. */
type StoredVisit = ScrollPosition & { screen: string; choice: string }

const storedVisits: StoredVisit[] = JSON.parse(session.scrollPositions || '[]')
const visits: Visit[] = storedVisits.map(({ choice, ...visit }) => ({ ...visit, catalogue: choice }))

window.addEventListener('pagehide', () => {
  // Store the visits in case the shell opens again, for example after a lost connection. If the user has left the account,
  // delete them.
  const visitsToStore: StoredVisit[] = visits.map(({ catalogue, ...visit }) => ({ ...visit, choice: catalogue }))
  session.scrollPositions = persistent.accountAccess && JSON.stringify(visitsToStore)
})

let previousScreenParams = session.screenParams

/** Whether the same screen has opened again, after a reload or with another catalogue. */
const hasReopened = ({ screen, catalogue }: Visit) => {
  const previous = visits.at(-1)
  if (previous?.screen !== screen) return false
  // With other parameters, the screen shows another item.
  const hasReloaded = previousScreenParams === session.screenParams
  // The user may have seen the other laboratory's catalogue before.
  const hasSwitchedCatalogue = previous.catalogue !== catalogue
  return hasReloaded || hasSwitchedCatalogue
}

/** Adds a visit to the screen that has just opened. If the user has returned to it, also returns where they left it. */
export const addVisit = (screen: string, scrolled: number) => {
  const visit: Visit = { screen, catalogue: session.selectedCatalogue, scrolled, opened: undefined }
  const shell = mainWindow()
  const isReturning = shell.isReturning === true || hasReopened(visit)
  // The flag must not apply to the next screen, too.
  shell.isReturning = false
  previousScreenParams = session.screenParams
  const earlierIndex = visits.findIndex(earlier => earlier.screen === screen && earlier.catalogue === visit.catalogue)
  const earlierVisit = visits[earlierIndex]
  if (earlierVisit) visits.splice(earlierIndex)
  visits.push(visit)
  return { visit, positionToRestore: isReturning ? earlierVisit : undefined }
}
