// No tap does what it wasn't meant for. A button that comes to lie where another one lay, or where the finger still is,
// takes no tap for a moment. One that stood still takes every tap, and so does one that appears where nothing was.
import { session } from '../storage/stores'

interface Standing {
  control: Element
  /** What it says, however the sums in it change. */
  words: string
  x: number
  y: number
  width: number
  height: number
}

type Point = Pick<Standing, 'x' | 'y'>

/** How long a person takes to see what has changed, and to think again. */
const moment = 600

/** These lead back, to where a person is already, or to a picture: nothing is lost by a tap too many. */
const ways = 'nav [aria-current="page"], .page_head > .round, .photos *, .enlarges'

let standing: Standing[] = []
let scrolled = false

const covers = (of: Standing, { x, y }: Point) =>
  Math.abs(of.x - x) < of.width / 2 && Math.abs(of.y - y) < of.height / 2

/** A screen that slides in has its place already. */
const slide = () => {
  const page = document.getElementById('AllPage')
  return page ? page.getBoundingClientRect().left - page.offsetLeft : 0
}

const measure = (control: Element, shift = 0): Standing => {
  const { left, top, width, height } = control.getBoundingClientRect()
  const words = `${control.ariaLabel ?? ''}${control.textContent}`.replace(/[\d\s.,]+/g, '')
  return { control, words, x: left + width / 2 - shift, y: top + height / 2, width, height }
}

/** Where the last tap was, seen from this document. The screen that it opened has to know it too; the shell, when it was. */
const finger = (): Point => {
  const [x = Number.NaN, y = Number.NaN] = session.lastTap.split(' ').map(Number)
  const frame = window.frameElement?.getBoundingClientRect()
  return { x: x - (frame?.left ?? 0), y: y - (frame?.top ?? 0) }
}

/** It comes in as its moment passes, so that everybody sees why it doesn't answer. */
export const blockBriefly = (control: Element) => {
  const id = control === document.activeElement ? 'held with focus' : 'held'
  control.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, { duration: moment, id })
}

const blocked = (how: string) =>
  document
    .getAnimations()
    .filter(({ id }) => id.startsWith(how))
    .map(({ effect }) => (effect as KeyframeEffect).target as HTMLElement)

const blockMoved = () => {
  const shift = slide()
  const before = standing
  standing = [...document.querySelectorAll('button:enabled, a')]
    // What the browser leaves out of a long list must not be laid out for this.
    .filter(control => control.checkVisibility?.({ contentVisibilityAuto: true }) ?? true)
    .map(control => measure(control, shift))
    // Of a large one, an edge in sight is enough.
    .filter(({ y, height }) => y + height / 2 > 0 && y - height / 2 < window.innerHeight)
  if (scrolled) {
    scrolled = false
    return
  }
  const tapped = finger()
  for (const one of standing) {
    const was = before.find(({ control }) => control === one.control)
    const same = was?.words === one.words
    // Where the next tap meets it. A large one hardly moves, and yet comes to lie under the finger.
    const meets = covers(one, tapped) ? tapped : one
    if ((same && covers(was, meets)) || one.control.matches(ways)) continue
    const another = before.some(other => (other !== was || !same) && covers(other, one))
    // Nobody expected a dialog, and it lies over everything.
    if (another || covers(one, tapped) || one.control.closest('dialog')) blockBriefly(one.control)
  }
}

/** What the tap would have met if nothing were blocked: it must not fall through to what lies below. */
const aimedAt = ({ x, y }: Point, waiting: HTMLElement[]) => {
  for (const { style } of waiting) style.setProperty('pointer-events', 'auto', 'important')
  const met = document.elementFromPoint(x, y)
  for (const { style } of waiting) style.removeProperty('pointer-events')
  return met
}

const onClick = (event: MouseEvent) => {
  if (!event.isTrusted) return
  const target = event.target as Element
  // Enter taps where the focus is. Who has led it to a new button means that one.
  const byKey = !event.detail
  const waiting = blocked(byKey ? 'held with focus' : 'held')
  const aim = waiting.length && !byKey ? aimedAt(event, waiting) : target
  if (waiting.some(control => control.contains(aim))) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  const { x, y } = byKey ? measure(target) : event
  const frame = window.frameElement?.getBoundingClientRect()
  session.lastTap = `${x + (frame?.left ?? 0)} ${y + (frame?.top ?? 0)} ${Date.now()}`
}

export const preventMisclicks = () => {
  window.addEventListener('click', onClick, true)
  // Whoever types has their finger on the keyboard.
  window.addEventListener('keydown', () => {
    session.lastTap = ''
  })
  const settle = () => {
    scrolled = true
    blockMoved()
  }
  let pause: ReturnType<typeof setTimeout>
  const onScroll = () => {
    scrolled = true
    // WebViews before 114 don't tell that it has ended.
    clearTimeout(pause)
    pause = setTimeout(settle, 100)
  }
  // What a person scrolls, they look at.
  window.addEventListener('scroll', onScroll, { capture: true, passive: true })
  for (const type of ['scrollend', 'resize']) window.addEventListener(type, settle, true)
  // A part of a long list is drawn by the browser when it comes into sight.
  window.addEventListener('contentvisibilityautostatechange', blockMoved, true)
  new MutationObserver(blockMoved).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden', 'disabled', 'class', 'aria-label'],
  })
}
