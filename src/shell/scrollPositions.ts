// Restores the scroll position when the user returns to a screen. For example, a user who has changed a price far down in a
// list can go on with the next price.
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { hasUnsavedInput } from '../core/request/unsavedInput'
import { readScreenParams } from '../core/screenParams'
import { takeIsReturning } from '../core/shell'
import { persistent, session } from '../core/storage/stores'

type ContentWindow = Window & typeof globalThis

export const recordAndRestoreScrollPositions = (frame: HTMLIFrameElement): void =>
  frame.addEventListener('load', () => {
    // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
    if (!frame.contentDocument) return
    const content = frame.contentWindow as ContentWindow
    const { visit, positionToRestore } = addVisit(content.location.search, content.scrollY)
    const hasScrolledWhileLoading = visit.scrolled !== 0
    if (positionToRestore && !hasScrolledWhileLoading) restorePosition(content, positionToRestore)
    recordPositions(content, visit)
  })

// ---- The visited screens ----

interface ScrollPosition {
  /** How far the page is scrolled, in pixels. */
  scrolled: number
  /** The tapped card of a list, and its position in the window. Undefined after other taps, when `scrolled` is enough. */
  opened: { id: string; left: number; top: number } | undefined
}

/** Don't rename the properties: they are stored, and after an update, the app still has to read them. */
interface Visit extends ScrollPosition {
  screen: string
  /** The selected catalogue, because the same screen can show the catalogues of several laboratories. */
  choice: string
}

/**
 * The screens that the user opened on the way to the current one. If they open one again, its earlier visit and all later ones
 * are removed, unless they have opened another item there, for example from a notification.
 */
const visits: Visit[] = JSON.parse(session.scrollPositions || '[]')

window.addEventListener('pagehide', () => {
  // Store the visits in case the shell opens again, for example after a lost connection. If the user has left the account,
  // delete them.
  session.scrollPositions = persistent.accountAccess && JSON.stringify(visits)
})

let previousScreenParams = session.screenParams

/** Adds a visit to the screen that has just opened. If the user has returned to it, also returns where they left it. */
const addVisit = (screen: string, scrolled: number) => {
  const visit: Visit = { screen, choice: session.selectedCatalogue, scrolled, opened: undefined }
  const isReturning = takeIsReturning() || hasReopened(visit)
  const isSameScreen = (earlier?: Visit) => earlier?.screen === screen && earlier.choice === visit.choice
  const [previousItem, item] = [previousScreenParams, session.screenParams].map(params => readScreenParams(params)[0])
  const showsOtherItem = previousItem !== item
  previousScreenParams = session.screenParams
  // The user goes back from another item on the same screen. That item's position mustn't be restored here.
  if (showsOtherItem && isReturning && isSameScreen(visits.at(-1))) visits.pop()
  // A notification can lead to another item on a screen that the user has visited. Keep that visit until they return to it.
  const earlierIndex = showsOtherItem && !isReturning ? -1 : visits.map(isSameScreen).lastIndexOf(true)
  const earlierVisit = visits[earlierIndex]
  // Also forget the screens that were opened from there: the user has left them.
  if (earlierVisit) visits.splice(earlierIndex)
  visits.push(visit)
  return { visit, positionToRestore: isReturning ? earlierVisit : undefined }
}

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

// ---- Restoring the position ----

/** Scrolls a newly opened page to where the user left it, unless the user taps or scrolls first. */
const restorePosition = (content: ContentWindow, position: ScrollPosition) => {
  // Where the app has last scrolled to. The page starts at the top.
  let scrollYSetByApp = 0
  const scroll = () => {
    restoreSidewaysPosition(content, position)
    const hasUserScrolled = content.scrollY !== scrollYSetByApp
    if (hasUserScrolled || mustNotScrollVertically(content)) return stop()
    const hasReachedOldPosition = scrollPageTowards(content, position)
    scrollYSetByApp = content.scrollY
    if (hasReachedOldPosition) stop()
  }
  // Called at once, and again whenever the page grows, because lists load in steps.
  const observer = new content.ResizeObserver(scroll)
  const stop = () => observer.disconnect()
  observer.observe(content.document.body)
  content.addEventListener('pointerdown', stop, { once: true })
}

/** If the user has opened a card in a list that scrolls sideways, moves the card to its old place in the window. */
const restoreSidewaysPosition = ({ document }: Window, { opened }: ScrollPosition) => {
  const card = opened && document.getElementById(opened.id)
  if (card) card.parentElement?.scrollBy(cardPosition(card).left - opened.left, 0)
}

/**
 * Whether the page has to keep its vertical position. This applies to pages that begin with a message, such as the notice that
 * an ad is unpublished, or show the current time in a list.
 */
const mustNotScrollVertically = ({ document, location }: Window) =>
  mustShowUnconfirmedChange(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]') !== null

/** Returns false if the page is still too short for the old position, or if the card that the user had opened is missing. */
const scrollPageTowards = (content: ContentWindow, { scrolled, opened }: ScrollPosition) => {
  const card = opened && content.document.getElementById(opened.id)
  // Put the card back where it was in the window, even if the content above it has changed.
  const targetY = card ? content.scrollY + (cardPosition(card).top - opened.top) : scrolled
  content.scrollTo(0, targetY)
  // Browsers may round scroll positions by up to a pixel.
  const hasReachedTarget = content.scrollY >= targetY - 1
  const isCardMissing = opened && !card
  return hasReachedTarget && !isCardMissing
}

const cardPosition = (card: Element) => {
  const { left, top } = card.getBoundingClientRect()
  return { id: card.id, left, top }
}

// ---- Recording the position ----

/** Matches the cards in long lists, and the products among the store's offers. */
const listedCards = '.list_part [id], .offers [id]'

/** Records the position after each scroll and tap, because the next screen may open at any time. */
const recordPositions = (content: ContentWindow, visit: Visit) => {
  let openedCard: Element | null = null
  const recordPosition = () => {
    visit.scrolled = content.scrollY
    visit.opened = openedCard ? cardPosition(openedCard) : undefined
    // Some screens only select the catalogue after loading.
    visit.choice = session.selectedCatalogue
  }
  const onClick = ({ target }: Event) => {
    openedCard = (target as Element).closest(listedCards)
    recordPosition()
  }
  // In the capture phase (`true`), the listeners also notice when a list inside the page scrolls.
  content.addEventListener('scroll', recordPosition, true)
  content.addEventListener('click', onClick, true)
}
