// Whoever comes back to a screen goes on where they left it: far down a menu, the next price is one tap away.

import { hasUnansweredNotice } from '../core/request/unanswered'
import { hasUnsavedInput } from '../core/request/unsavedInput'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'

type Content = Window & typeof globalThis

interface Place {
  screen: string
  /** The laboratories of a city and one of them share a screen. */
  choice: string
  scrolled: number
  /** The card of a list that was opened, and where it stood. The list begins near it, and what is above it may have changed. */
  opened?: ReturnType<typeof standing>
}

/** The screens that led here, also before something else took the shell's place, like a lost network. */
const way: Place[] = JSON.parse(session.visitedScreens || '[]')
window.addEventListener('pagehide', () => {
  // Whoever has left the account leaves nothing of it behind.
  session.visitedScreens = persistent.accountAccess && JSON.stringify(way)
})

/** What the last screen was about. */
let about = session.screenParams

const standing = (card: Element) => {
  const { left, top } = card.getBoundingClientRect()
  return { id: card.id, left, top }
}

/** Whoever comes another way, like with something new, begins at the top. */
const returns = (from: Place | undefined, { screen, choice }: Place) => {
  const { isReturning } = shell()
  shell().isReturning = false
  return isReturning || (from?.screen === screen && (from.choice !== choice || about === session.screenParams))
}

/** What a person has to read now stands at the top, like that an ad is no longer published. A day shows its present hour. */
const hasNews = ({ document, location }: Window) =>
  hasUnansweredNotice(location.search) ||
  hasUnsavedInput(location.search) ||
  document.querySelector('[aria-current=time], #unpublished, .notice[data-first]')

/** Follows the page as it grows, until something else moves it. */
const scrollTo = (content: Content, { scrolled, opened }: Place) => {
  let here = 0
  const growing = new content.ResizeObserver(() => {
    const card = opened && content.document.getElementById(opened.id)
    let place = scrolled
    if (card) {
      const { left, top } = standing(card)
      place = here + top - opened.top
      // What is on offer passes by sideways.
      card.parentElement?.scrollBy(left - opened.left, 0)
    }
    if (content.scrollY === here && !hasNews(content)) content.scrollTo(0, place)
    else growing.disconnect()
    here = content.scrollY
    if (here >= place - 1 && (card || !opened)) growing.disconnect()
  })
  growing.observe(content.document.body)
  content.addEventListener('pointerdown', () => growing.disconnect(), { once: true })
}

export const keepPlaces = (frame: HTMLIFrameElement) =>
  frame.addEventListener('load', () => {
    const content = frame.contentWindow as Content
    const here: Place = { screen: content.location.search, choice: session.chosenMenu, scrolled: content.scrollY }
    const known = way.findIndex(({ screen, choice }) => screen === here.screen && choice === here.choice)
    const left = returns(way.at(-1), here) && way[known]
    about = session.screenParams
    way.splice(known < 0 ? way.length : known, way.length, here)
    let card: Element | null = null
    const note = () => {
      // Some screens choose the first one by themselves.
      here.choice = session.chosenMenu
      here.scrolled = content.scrollY
      here.opened = card ? standing(card) : undefined
    }
    content.addEventListener('scroll', note, true)
    const onTap = ({ target }: Event) => {
      card = (target as Element).closest('.list_part [id], .offers [id]')
      note()
    }
    content.addEventListener('click', onTap, true)
    if (left && !here.scrolled) scrollTo(content, left)
  })
