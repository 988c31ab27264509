// Restores the scroll position when the user returns to a screen. For example, after changing a price far down in a
// list, the next price is just below.
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { hasUnsavedInput } from '../core/request/unsavedInput'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'

type ContentWindow = Window & typeof globalThis

/** A screen that the user has visited. These names are stored. */
interface Visit {
  screen: string
  /** The selected laboratory, because a screen can show several. */
  choice: string
  scrolled: number
  /** The card in a list that the user has opened, and its position in the window. */
  opened?: ReturnType<typeof cardPosition>
}

const cardPosition = (card: Element) => {
  const { left, top } = card.getBoundingClientRect()
  return { id: card.id, left, top }
}

/** The screens on the way to the current one. Returning to a screen removes those that the user visited after it. */
const visits: Visit[] = JSON.parse(session.visitedScreens || '[]')
window.addEventListener('pagehide', () => {
  // The shell may open again, for example after a lost connection. If the user has left the account, nothing is stored.
  session.visitedScreens = persistent.accountAccess && JSON.stringify(visits)
})

/** The parameters of the previous screen, set by `startVisit`. They differ if the same screen opens for another item. */
let lastScreenParams = session.screenParams

/** Returns whether the user has just gone back. Resets the shell's flag, so that it isn't used for the next screen. */
const takeGoingBackFlag = () => {
  const { isReturning } = mainWindow()
  mainWindow().isReturning = false
  return isReturning === true
}

/** Whether the previous screen has opened again, either for the same item or for another laboratory. */
const isSameScreen = (previous: Visit | undefined, { screen, choice }: Visit) => {
  const hasOtherChoice = previous?.choice !== choice
  return previous?.screen === screen && (hasOtherChoice || lastScreenParams === session.screenParams)
}

/** Whether the screen mustn't be scrolled, because it begins with a message or shows the current time in a list. */
const mustKeepPosition = ({ document, location }: Window) =>
  mustShowUnconfirmedChange(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]') !== null

/** Returns how far a card is from the place in the window where the user opened it, in pixels. */
const distanceFromOpened = (card: Element, opened: ReturnType<typeof cardPosition>) => {
  const { left, top } = cardPosition(card)
  return { x: left - opened.left, y: top - opened.top }
}

/**
 * Scrolls to the position where the user left the screen. Repeats that while the page grows, because lists load in
 * steps, and stops when the position is reached, or when the user scrolls or taps.
 */
const scrollTo = (content: ContentWindow, { scrolled, opened }: Visit) => {
  /** The position that was set last. If the page is at another one, the user has scrolled. */
  let lastScrollY = 0
  const observer = new content.ResizeObserver(() => {
    const card = opened && content.document.getElementById(opened.id)
    // Content above the opened card may have changed, so scroll until the card is at its old place in the window.
    const distance = card && distanceFromOpened(card, opened)
    const targetY = distance ? lastScrollY + distance.y : scrolled
    // Some lists scroll sideways.
    if (distance) card.parentElement?.scrollBy(distance.x, 0)

    const hasUserScrolled = content.scrollY !== lastScrollY
    if (hasUserScrolled || mustKeepPosition(content)) return observer.disconnect()
    content.scrollTo(0, targetY)
    lastScrollY = content.scrollY

    // As long as the page is too short, or the card isn't loaded, try again when the page has grown.
    const hasReachedTarget = lastScrollY >= targetY - 1
    const isWaitingForCard = opened && !card
    if (hasReachedTarget && !isWaitingForCard) observer.disconnect()
  })
  observer.observe(content.document.body)
  content.addEventListener('pointerdown', () => observer.disconnect(), { once: true })
}

/** Adds a visit. If the user has visited the same screen before, removes that visit and all later ones, and returns it. */
const addVisit = (visit: Visit): Visit | undefined => {
  const index = visits.findIndex(({ screen, choice }) => screen === visit.screen && choice === visit.choice)
  const earlierVisit = visits[index]
  visits.splice(index < 0 ? visits.length : index, visits.length, visit)
  return earlierVisit
}

/** Adds the visit of a screen that has just opened. If the user has returned to the screen, returns the earlier visit. */
const startVisit = (visit: Visit) => {
  const isReturning = takeGoingBackFlag() || isSameScreen(visits.at(-1), visit)
  const earlierVisit = addVisit(visit)
  lastScreenParams = session.screenParams
  return isReturning ? earlierVisit : undefined
}

/** Updates the position in `visit` whenever the user scrolls or taps, because the next screen may open at any time. */
const recordPositions = (content: ContentWindow, visit: Visit) => {
  let openedCard: Element | null = null
  const recordPosition = () => {
    // Some screens select a laboratory only after they have loaded.
    visit.choice = session.selectedCatalogue
    visit.scrolled = content.scrollY
    visit.opened = openedCard ? cardPosition(openedCard) : undefined
  }
  const onClick = ({ target }: Event) => {
    // Null if the user has tapped anything else. The scroll position is then enough to return.
    openedCard = (target as Element).closest('.list_part [id], .offers [id]')
    recordPosition()
  }
  content.addEventListener('scroll', recordPosition, true)
  content.addEventListener('click', onClick, true)
}

/** Records the scroll position of each screen in the frame, and restores it when the user returns to the screen. */
export const restoreScrollPositions = (frame: HTMLIFrameElement): void =>
  frame.addEventListener('load', () => {
    const content = frame.contentWindow as ContentWindow
    const visit: Visit = {
      screen: content.location.search,
      choice: session.selectedCatalogue,
      scrolled: content.scrollY,
    }
    const earlierVisit = startVisit(visit)
    recordPositions(content, visit)
    // The user may have scrolled while the screen was loading. Then leave the screen where it is.
    const hasUserScrolled = visit.scrolled !== 0
    if (earlierVisit && !hasUserScrolled) scrollTo(content, earlierVisit)
  })
