// Restores the scroll position when the user returns to a screen. For example, a user who has changed a price far down in a
// list can go on with the next price.
import { hasUnsavedInput } from '../core/request/storedInput'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'

type ContentWindow = Window & typeof globalThis

/** Don't rename these properties: they are stored, and after an update, the app still has to read them. */
interface Visit {
  screen: string
  /**
   * The selected catalogue, because the same screen can show the catalogues of several laboratories. Some screens only
   * select the catalogue after loading.
   */
  choice: string
  /** How far the page is scrolled, in pixels. */
  scrolled: number
  /**
   * The card that the user has tapped in a list, and its position in the window. Undefined if the user has tapped anything
   * else, because `scrolled` is then enough to restore the position.
   */
  opened?: ReturnType<typeof cardPosition>
}

const cardPosition = (card: Element) => {
  const { left, top } = card.getBoundingClientRect()
  return { id: card.id, left, top }
}

/**
 * The screens that the user opened on the way to the current one. When the user returns to a screen, all later visits
 * are removed.
 */
const visits: Visit[] = JSON.parse(session.scrollPositions || '[]')
window.addEventListener('pagehide', () => {
  // Store the visits in case the shell opens again, for example after a lost connection. If the user has left the account,
  // delete them.
  session.scrollPositions = persistent.accountAccess && JSON.stringify(visits)
})

let previousScreenParams = session.screenParams

/** Resets the shell's flag, so that it isn't used for the next screen. */
const takeGoingBackFlag = () => {
  const { isReturning } = mainWindow()
  mainWindow().isReturning = false
  return isReturning === true
}

/** Whether opening this screen counts as returning to it, although the user hasn't gone back. */
const countsAsReturning = (previous: Visit | undefined, { screen, choice }: Visit) => {
  if (previous?.screen !== screen) return false
  // The user has switched to another laboratory's catalogue, and may have seen that one before.
  if (previous.choice !== choice) return true
  // The screen has reloaded. With other parameters, it would show another item.
  return previousScreenParams === session.screenParams
}

/**
 * Whether the page has to keep its vertical position. This applies to pages that begin with a message, or show the current time
 * in a list.
 */
const mustNotScrollVertically = ({ document, location }: Window) =>
  mustShowUnconfirmedChange(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]') !== null

/**
 * Scrolls the page to where the user left it, or as far as the page allows. Returns false if the page is still too
 * short, or if the card that the user had opened is still missing.
 */
const scrollPageTowards = (content: ContentWindow, { scrolled, opened }: Visit) => {
  const card = opened && content.document.getElementById(opened.id)
  // Put the card back where it was in the window, even if the content above it has changed.
  const targetY = card ? content.scrollY + (cardPosition(card).top - opened.top) : scrolled
  content.scrollTo(0, targetY)
  // Browsers may round scroll positions by up to a pixel.
  const hasReachedTarget = content.scrollY >= targetY - 1
  const isCardMissing = opened && !card
  return hasReachedTarget && !isCardMissing
}

/** If the user has opened a card in a list that scrolls sideways, moves the card to its old place in the window. */
const restoreSidewaysPosition = ({ document }: Window, { opened }: Visit) => {
  const card = opened && document.getElementById(opened.id)
  if (card) card.parentElement?.scrollBy(cardPosition(card).left - opened.left, 0)
}

/** Calls `action` once, and again whenever the page's size changes, until it returns true or the user taps the page. */
const repeatOnResize = (content: ContentWindow, action: () => boolean) => {
  const stop = () => observer.disconnect()
  const observer = new content.ResizeObserver(() => {
    const isDone = action()
    if (isDone) stop()
  })
  observer.observe(content.document.body)
  content.addEventListener('pointerdown', stop, { once: true })
}

/** Scrolls a newly opened page to where the user left it, unless the user taps or scrolls first. */
const restorePosition = (content: ContentWindow, visit: Visit) => {
  // Where the app has last scrolled to. The page starts at the top.
  let scrollYSetByApp = 0
  // Lists load in steps, so scroll again whenever the page grows.
  repeatOnResize(content, () => {
    restoreSidewaysPosition(content, visit)
    const hasUserScrolled = content.scrollY !== scrollYSetByApp
    // Returning true ends the repetition.
    if (hasUserScrolled || mustNotScrollVertically(content)) return true
    const hasReachedOldPosition = scrollPageTowards(content, visit)
    scrollYSetByApp = content.scrollY
    return hasReachedOldPosition
  })
}

const findEarlierVisit = ({ screen, choice }: Visit) =>
  visits.find(earlier => earlier.screen === screen && earlier.choice === choice)

/** If there is an earlier visit to the same screen, removes it and all later ones. */
const addVisit = (visit: Visit) => {
  const earlierVisit = findEarlierVisit(visit)
  if (earlierVisit) visits.splice(visits.indexOf(earlierVisit))
  visits.push(visit)
}

/** Matches the cards in long lists, and the products among the store's offers. */
const listedCards = '.list_part [id], .offers [id]'

const keepVisitUpToDate = (content: ContentWindow, visit: Visit) => {
  let openedCard: Element | null = null
  // Called after each scroll and tap, because the next screen may open at any time.
  const updateVisit = () => {
    visit.choice = session.selectedCatalogue
    visit.scrolled = content.scrollY
    visit.opened = openedCard ? cardPosition(openedCard) : undefined
  }
  const onClick = ({ target }: Event) => {
    openedCard = (target as Element).closest(listedCards)
    updateVisit()
  }
  // In the capture phase (`true`), the listeners also notice when a list inside the page scrolls.
  content.addEventListener('scroll', updateVisit, true)
  content.addEventListener('click', onClick, true)
}

/** Restores the scroll position whenever the user returns to a screen in the frame. */
export const restoreScrollPositions = (frame: HTMLIFrameElement): void =>
  frame.addEventListener('load', () => {
    // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
    if (!frame.contentDocument) return
    const content = frame.contentWindow as ContentWindow
    const visit: Visit = {
      screen: content.location.search,
      choice: session.selectedCatalogue,
      scrolled: content.scrollY,
    }
    const isReturning = takeGoingBackFlag() || countsAsReturning(visits.at(-1), visit)
    previousScreenParams = session.screenParams
    const visitToRestore = isReturning ? findEarlierVisit(visit) : undefined
    const hasScrolledWhileLoading = visit.scrolled !== 0
    if (visitToRestore && !hasScrolledWhileLoading) restorePosition(content, visitToRestore)
    // Add this visit only now, because it replaces the earlier one.
    addVisit(visit)
    keepVisitUpToDate(content, visit)
  })
