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
  /** The laboratory whose catalogue is selected, because a screen can show several. */
  choice: string
  /** How far the page is scrolled, in pixels. */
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

/**
 * The parameters of the previous screen, set by `addAndFindEarlierVisit`. They differ if the same screen opens for another
 * item.
 */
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
 * Scrolls as far as the page allows, so that the screen looks as the user left it. Returns true when it does. Returns false if
 * the page is still too short, or doesn't contain the opened card yet.
 */
const scrollTowards = (content: ContentWindow, { scrolled, opened }: Visit) => {
  const card = opened && content.document.getElementById(opened.id)
  // Content above the opened card may have changed, so move the card to its old place in the window.
  const targetY = card ? content.scrollY + distanceFromOpened(card, opened).y : scrolled
  content.scrollTo(0, targetY)
  // Browsers may round the position.
  const hasReachedTarget = content.scrollY >= targetY - 1
  const isCardMissing = opened && !card
  return hasReachedTarget && !isCardMissing
}

/** If the user has opened a card in a list that scrolls sideways, scrolls this list to the card. */
const scrollListSideways = ({ document }: Window, { opened }: Visit) => {
  const card = opened && document.getElementById(opened.id)
  if (card) card.parentElement?.scrollBy(distanceFromOpened(card, opened).x, 0)
}

/**
 * Scrolls to the position where the user left the screen. Repeats that while the page grows, because lists load in
 * steps, and stops when the position is reached, or when the user scrolls or taps.
 */
const scrollTo = (content: ContentWindow, visit: Visit) => {
  /** The position that was set last. If the page is at another one, the user has scrolled. */
  let lastScrollY = 0
  const observer = new content.ResizeObserver(() => {
    // Lists return to their position even if the page itself has to stay where it is.
    scrollListSideways(content, visit)
    const hasUserScrolled = content.scrollY !== lastScrollY
    // The page has to stay where it is if it begins with a message, for example.
    if (hasUserScrolled || mustKeepPosition(content)) return observer.disconnect()
    const isDone = scrollTowards(content, visit)
    lastScrollY = content.scrollY
    if (isDone) observer.disconnect()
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
const addAndFindEarlierVisit = (visit: Visit) => {
  const isReturning = takeGoingBackFlag() || isSameScreen(visits.at(-1), visit)
  const earlierVisit = addVisit(visit)
  lastScreenParams = session.screenParams
  return isReturning ? earlierVisit : undefined
}

/**
 * Keeps `visit` up to date whenever the user scrolls or taps, because the next screen may open at any time. Records the scroll
 * position, the opened card and the selected laboratory.
 */
const recordPositions = (content: ContentWindow, visit: Visit) => {
  let openedCard: Element | null = null
  const updateVisit = () => {
    // Some screens select a laboratory only after they have loaded.
    visit.choice = session.selectedCatalogue
    visit.scrolled = content.scrollY
    visit.opened = openedCard ? cardPosition(openedCard) : undefined
  }
  const onClick = ({ target }: Event) => {
    // Null if the user has tapped anything else. The scroll position is then enough to return.
    openedCard = (target as Element).closest('.list_part [id], .offers [id]')
    updateVisit()
  }
  content.addEventListener('scroll', updateVisit, true)
  content.addEventListener('click', onClick, true)
}

/** Records the scroll position of each screen in the frame, and restores it when the user returns to the screen. */
export const restoreScrollPositions = (frame: HTMLIFrameElement): void =>
  frame.addEventListener('load', () => {
    const content = frame.contentWindow as ContentWindow
    const visit: Visit = {
      screen: content.location.search,
      // The selected laboratory. Without it, two laboratories on the same screen would count as one visit.
      choice: session.selectedCatalogue,
      scrolled: content.scrollY,
    }
    // Undefined unless the user has returned to the screen.
    const earlierVisit = addAndFindEarlierVisit(visit)
    recordPositions(content, visit)
    // The user may have scrolled while the screen was loading. Then leave the screen where it is.
    const hasUserScrolled = visit.scrolled !== 0
    if (earlierVisit && !hasUserScrolled) scrollTo(content, earlierVisit)
  })
