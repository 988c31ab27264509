// Restores the scroll position when the user returns to a screen. For example, a user who has changed a price far down in a
// list can go on with the next price.

import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { hasUnsavedInput } from '../core/request/unsavedInput'
import { session } from '../core/storage/stores'
import { addVisit, type ScrollPosition, type Visit } from './screenVisits'

type ContentWindow = Window & typeof globalThis

const cardPosition = (card: Element) => {
  const { left, top } = card.getBoundingClientRect()
  return { id: card.id, left, top }
}

// ---- Restoring the position ----

/**
 * Whether the page has to keep its vertical position. This applies to pages that begin with a message, such as the notice that
 * an ad is unpublished, or show the current time in a list.
 */
const mustNotScrollVertically = ({ document, location }: Window) =>
  mustShowUnconfirmedChange(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]') !== null

/**
 * Scrolls the page to where the user left it, or as far as the page allows. Returns false if the page is still too
 * short, or if the card that the user had opened is still missing.
 */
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

/** If the user has opened a card in a list that scrolls sideways, moves the card to its old place in the window. */
const restoreSidewaysPosition = ({ document }: Window, { opened }: ScrollPosition) => {
  const card = opened && document.getElementById(opened.id)
  if (card) card.parentElement?.scrollBy(cardPosition(card).left - opened.left, 0)
}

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

/** Restores the scroll position whenever the user returns to a screen in the frame. */
export const restoreScrollPositions = (frame: HTMLIFrameElement): void =>
  frame.addEventListener('load', () => {
    // If a screen couldn't be loaded, the frame shows an error page of the browser, which the app can't access.
    if (!frame.contentDocument) return
    const content = frame.contentWindow as ContentWindow
    const { visit, positionToRestore } = addVisit(content.location.search, content.scrollY)
    const hasScrolledWhileLoading = visit.scrolled !== 0
    if (positionToRestore && !hasScrolledWhileLoading) restorePosition(content, positionToRestore)
    recordPositions(content, visit)
  })
