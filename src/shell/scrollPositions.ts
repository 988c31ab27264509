// Restores the scroll position when the user returns to a screen. For example, after changing a price far down in a list, the
// next price is just below.
import { hasUnansweredNotice } from '../core/request/unanswered'
import { hasUnsavedInput } from '../core/request/unsavedInput'
import { shell } from '../core/shell'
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

/** The visited screens, from the first one to the current one. Going back removes those after the opened one. */
const visits: Visit[] = JSON.parse(session.visitedScreens || '[]')
window.addEventListener('pagehide', () => {
  // Store them, because the shell may open again, for example after a lost connection. But not if the user has left the account.
  session.visitedScreens = persistent.accountAccess && JSON.stringify(visits)
})

/** The screen parameters with which the last screen was opened. */
let lastScreenParams = session.screenParams

/** Returns whether the user has gone back, and resets the shell's flag for it. */
const takeGoingBackFlag = () => {
  const { isReturning } = shell()
  shell().isReturning = false
  return isReturning === true
}

/** Whether the same screen was reloaded, or shows another laboratory. */
const isSameScreen = (previous: Visit | undefined, { screen, choice }: Visit) => {
  const hasOtherChoice = previous?.choice !== choice
  return previous?.screen === screen && (hasOtherChoice || lastScreenParams === session.screenParams)
}

/** Whether the screen has to start at the top, with a message for the user, or at a position of its own. */
const hasOwnPosition = ({ document, location }: Window) =>
  hasUnansweredNotice(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]') !== null

/** Scrolls to an earlier position, again and again while the page grows, until the user scrolls or taps. */
const scrollTo = (content: ContentWindow, { scrolled, opened }: Visit) => {
  let lastScrollY = 0
  const observer = new content.ResizeObserver(() => {
    const card = opened && content.document.getElementById(opened.id)
    let targetY = scrolled
    if (card) {
      // Return to the opened card, even if the content above it has changed.
      const { left, top } = cardPosition(card)
      targetY = lastScrollY + top - opened.top
      // Some lists scroll sideways.
      card.parentElement?.scrollBy(left - opened.left, 0)
    }
    const hasBeenScrolled = content.scrollY !== lastScrollY
    if (hasBeenScrolled || hasOwnPosition(content)) observer.disconnect()
    else content.scrollTo(0, targetY)
    lastScrollY = content.scrollY

    const isCardLoaded = card || !opened
    if (isCardLoaded && lastScrollY >= targetY - 1) observer.disconnect()
  })
  observer.observe(content.document.body)
  content.addEventListener('pointerdown', () => observer.disconnect(), { once: true })
}

/** Adds a visit, and removes the visits after an earlier one of the same screen. Returns that earlier visit, if any. */
const addVisit = (visit: Visit): Visit | undefined => {
  const index = visits.findIndex(({ screen, choice }) => screen === visit.screen && choice === visit.choice)
  const earlierVisit = visits[index]
  visits.splice(index < 0 ? visits.length : index, visits.length, visit)
  return earlierVisit
}

/** Records the scroll position of each screen in the frame, and restores it when the user returns to the screen. */
export const restoreScrollPositions = (frame: HTMLIFrameElement) =>
  frame.addEventListener('load', () => {
    const content = frame.contentWindow as ContentWindow
    const visit: Visit = {
      screen: content.location.search,
      choice: session.selectedCatalogue,
      scrolled: content.scrollY,
    }
    const isReturning = takeGoingBackFlag() || isSameScreen(visits.at(-1), visit)
    const earlierVisit = addVisit(visit)
    lastScreenParams = session.screenParams

    let openedCard: Element | null = null
    const recordPosition = () => {
      // Some screens select a laboratory only after they have loaded.
      visit.choice = session.selectedCatalogue
      visit.scrolled = content.scrollY
      visit.opened = openedCard ? cardPosition(openedCard) : undefined
    }
    const onClick = ({ target }: Event) => {
      openedCard = (target as Element).closest('.list_part [id], .offers [id]')
      recordPosition()
    }
    content.addEventListener('scroll', recordPosition, true)
    content.addEventListener('click', onClick, true)

    if (isReturning && earlierVisit && !visit.scrolled) scrollTo(content, earlierVisit)
  })
