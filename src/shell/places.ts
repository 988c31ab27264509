// Whoever comes back to a screen goes on where they left it: far down a menu, the next price is one tap away.
import { session } from '../core/storage/stores'

type Content = Window & typeof globalThis

/** The screens that led here, and how far each was scrolled. */
const way: { screen: string; scrolled: number }[] = []

/** What the last screen was about. */
let about = ''

/** The laboratories of a city and one of them share a screen. */
const nameOf = ({ location }: Window) => `${location.search},${session.PAGE_AUTOLODING}`

/** What a person has to read first stands at the top, like that an ad is no longer published. */
const hasNews = ({ document, location }: Window) =>
  session.unanswered ||
  session.unsent.includes(`,${location.search},`) ||
  document.querySelector('.notice:is(.tone_orange, .tone_red)')

/** Follows the page as it grows, until something else moves it. */
const scrollTo = (content: Content, place: number) => {
  let here = 0
  const growing = new content.ResizeObserver(() => {
    if (content.scrollY === here && !hasNews(content)) content.scrollTo(0, place)
    else growing.disconnect()
    here = content.scrollY
    if (here >= place - 1) growing.disconnect()
  })
  growing.observe(content.document.body)
  content.addEventListener('pointerdown', () => growing.disconnect(), { once: true })
}

export const keepPlaces = (frame: HTMLIFrameElement) =>
  frame.addEventListener('load', () => {
    const content = frame.contentWindow as Content
    const screen = nameOf(content)
    const known = way.findIndex(place => place.screen === screen)
    const isOther = known === way.length - 1 && about !== session.PAGE_TempValue
    about = session.PAGE_TempValue
    const { scrolled = 0 } = (!isOther && way[known]) || {}
    way.splice(known < 0 ? way.length : known, way.length, { screen, scrolled })
    content.addEventListener('scroll', () => {
      way.splice(-1, 1, { screen: nameOf(content), scrolled: content.scrollY })
    })
    if (scrolled && !content.scrollY) scrollTo(content, scrolled)
  })
