// Prevents misclicks. If a button or link appears where the user may be about to tap something else, it ignores taps
// for a moment. Controls that stay in place react at once, and so do most that appear in an empty area.
//
// After each change on the screen, all controls are measured and compared with where they were before.
import { session } from '../storage/stores'

interface Point {
  x: number
  y: number
}

/** A button or link, and where it was when it was last measured. */
interface MeasuredControl {
  element: Element
  /** The text without numbers, because a sum or a count may change while the button stays the same. */
  label: string
  centre: Point
  width: number
  height: number
}

/** Roughly the time that users need to notice a change on the screen. */
const misclickGuardMs = 600

/** Back buttons, the current tab, and photos. Tapping them by mistake does no harm. */
const harmlessControls = 'nav [aria-current="page"], .page_head > .round, .photos *, .enlarges'

/** The buttons and links that were on the screen after its last change. */
let measuredControls: MeasuredControl[] = []
/** True from when the user scrolls until the controls are measured again. */
let hasScrolled = false

// ---- Measuring the controls ----

const isInside = ({ centre, width, height }: MeasuredControl, { x, y }: Point) =>
  Math.abs(centre.x - x) < width / 2 && Math.abs(centre.y - y) < height / 2

/**
 * Returns by how many pixels a new screen is still shifted sideways, because it slides in when it opens. Subtracting
 * them gives the place where a control will be after this animation.
 */
const currentSlideOffset = () => {
  const page = document.getElementById('AllPage')
  return page ? page.getBoundingClientRect().left - page.offsetLeft : 0
}

/** Returns the place, size and label of a control. `slideOffset` is what `currentSlideOffset` returns. */
const measure = (element: Element, slideOffset = 0): MeasuredControl => {
  const { left, top, width, height } = element.getBoundingClientRect()
  const label = `${element.ariaLabel ?? ''}${element.textContent}`.replace(/[\d\s.,]+/g, '')
  return { element, label, centre: { x: left + width / 2 - slideOffset, y: top + height / 2 }, width, height }
}

const isOnScreen = ({ centre, height }: MeasuredControl) =>
  centre.y + height / 2 > 0 && centre.y - height / 2 < window.innerHeight

/**
 * Whether the browser has rendered an element. It leaves out the parts of long lists that are out of view. Measuring
 * them would force the browser to render them.
 */
const isRendered = (element: Element) => element.checkVisibility?.({ contentVisibilityAuto: true }) ?? true

/**
 * Returns the place, size and label of each button and link on the screen. While a new screen slides in, returns the
 * places that they will have after this animation.
 */
const measureControls = (): MeasuredControl[] => {
  const slideOffset = currentSlideOffset()
  return [...document.querySelectorAll('button:enabled, a')]
    .filter(isRendered)
    .map(element => measure(element, slideOffset))
    .filter(isOnScreen)
}

/**
 * Measures the controls, to compare them with those after the next change on the screen. Also called when users scroll,
 * turn the phone or open the keyboard, because they expect that controls move then.
 */
const updateMeasuredControls = () => {
  measuredControls = measureControls()
  hasScrolled = false
}

// ---- The last tap, in the coordinates of the app's window, because it may have opened this screen ----

/** Where the current document begins in the app's window. */
const frameOrigin = (): Point => {
  const frame = window.frameElement?.getBoundingClientRect()
  return { x: frame?.left ?? 0, y: frame?.top ?? 0 }
}

/** Stores where and when the user has tapped, for this screen and the one that the tap may open. */
const saveLastTap = ({ x, y }: Point) => {
  const origin = frameOrigin()
  // `waitUntilUserIsIdle.ts` needs the time, to notice a second tap in the same place.
  session.lastTap = `${x + origin.x} ${y + origin.y} ${Date.now()}`
}

/** Returns where the user has last tapped, in the coordinates of the current document. */
const readLastTap = (): Point | undefined => {
  if (!session.lastTap) return undefined
  const [x = 0, y = 0] = session.lastTap.split(' ').map(Number)
  const origin = frameOrigin()
  return { x: x - origin.x, y: y - origin.y }
}

/** Called when the user types, because their finger is then no longer where they have last tapped. */
const forgetLastTap = () => {
  session.lastTap = ''
}

// ---- Blocking controls ----

// A control is blocked while an animation with one of these ids runs on it.
const tapBlockId = 'blocked'
/** For a control that had the focus when it was blocked. The keyboard can't click it either. */
const tapAndKeyBlockId = 'blocked with focus'

/** Makes a control ignore taps for a moment. It fades in meanwhile, so that users see why it doesn't react. */
export const blockTapsBriefly = (control: Element): void => {
  const id = control === document.activeElement ? tapAndKeyBlockId : tapBlockId
  control.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, { duration: misclickGuardMs, id })
}

/** Returns the controls on which an animation with one of these ids is running. */
const findBlockedControls = (blockIds = [tapBlockId, tapAndKeyBlockId]) =>
  document
    .getAnimations()
    .filter(({ id }) => blockIds.includes(id))
    .map(({ effect }) => (effect as KeyframeEffect).target as HTMLElement)

/**
 * Whether a control is the same as before a change on the screen. With a new label, it counts as another control,
 * because a tap may now do something else.
 */
const isSameControl = (control: MeasuredControl, previous: MeasuredControl) =>
  control.element === previous.element && control.label === previous.label

/**
 * Whether the user may tap this control by mistake: it is now under the finger (at `lastTap`), has replaced another
 * control, or is in a dialog, because dialogs open unexpectedly. Never true if the control was already there before the
 * last change. If it isn't under the finger, a tap is expected at its centre.
 */
const isMisclickLikely = (control: MeasuredControl, previousControls: MeasuredControl[], lastTap?: Point) => {
  const isUnderFinger = lastTap !== undefined && isInside(control, lastTap)
  const expectedTap = isUnderFinger ? lastTap : control.centre
  const previousControlsThere = previousControls.filter(previous => isInside(previous, expectedTap))
  const wasThereBefore = previousControlsThere.some(previous => isSameControl(control, previous))
  if (wasThereBefore) return false

  const hasReplacedAnother = previousControlsThere.length > 0
  const isInDialog = control.element.closest('dialog') !== null
  return hasReplacedAnother || isUnderFinger || isInDialog
}

/**
 * Called after each change on the screen. Blocks controls for a moment if they have appeared or moved to where the user
 * may be about to tap. While users scroll, they watch where the controls move, so none are blocked.
 * `updateMeasuredControls` also resets `hasScrolled`.
 */
const blockMovedControls = () => {
  if (hasScrolled) {
    updateMeasuredControls()
    return
  }
  const previousControls = measuredControls
  updateMeasuredControls()
  const lastTap = readLastTap()
  for (const control of measuredControls) {
    if (control.element.matches(harmlessControls)) continue
    if (isMisclickLikely(control, previousControls, lastTap)) blockTapsBriefly(control.element)
  }
}

// ---- Ignoring taps on blocked controls ----
//
// Keys such as Enter click the focused control. The click count of these events is 0, and they have no position.

/** Returns the element that the user has tapped, even if it is blocked. */
const elementAt = ({ x, y }: Point, blockedControls: HTMLElement[]) => {
  // Blocked controls let taps through, so the browser would return the element behind them.
  for (const { style } of blockedControls) style.setProperty('pointer-events', 'auto', 'important')
  const element = document.elementFromPoint(x, y)
  for (const { style } of blockedControls) style.removeProperty('pointer-events')
  return element
}

/** True if the user has tapped a control that is blocked. */
const isBlockedTap = (event: MouseEvent) => {
  const blockedControls = findBlockedControls()
  if (!blockedControls.length) return false
  const tapped = elementAt(event, blockedControls)
  return blockedControls.some(control => control.contains(tapped))
}

/**
 * True if a key such as Enter has clicked a control that had the focus when it was blocked. If the user has moved the
 * focus there since, the click can't be a mistake.
 */
const isBlockedKeyPress = (focused: Element) =>
  findBlockedControls([tapAndKeyBlockId]).some(control => control.contains(focused))

/**
 * Controls are blocked for a moment when they appear or move. Ignores clicks on them, because the user probably meant
 * what was there just before. Stores the place of all other taps, because a control that appears there next has to be
 * blocked. Keys such as Enter also click, with a click count of 0.
 */
const onClick = (event: MouseEvent) => {
  const isFromScript = !event.isTrusted
  if (isFromScript) return
  const target = event.target as Element
  const clickCount = event.detail
  const isFromKeyboard = clickCount === 0
  const isBlocked = isFromKeyboard ? isBlockedKeyPress(target) : isBlockedTap(event)
  if (isBlocked) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  const tappedPoint = isFromKeyboard ? measure(target).centre : event
  saveLastTap(tappedPoint)
}

/**
 * Notes that the user is scrolling. When the scrolling has ended, `updateMeasuredControls` measures the controls in
 * their new places, and resets `hasScrolled`. WebViews before 114 have no `scrollend` event, so a timer also calls it.
 */
const observeScrolling = () => {
  let scrollEndTimer: ReturnType<typeof setTimeout>
  const onScroll = () => {
    hasScrolled = true
    clearTimeout(scrollEndTimer)
    scrollEndTimer = setTimeout(updateMeasuredControls, 100)
  }
  window.addEventListener('scroll', onScroll, { capture: true, passive: true })
  window.addEventListener('scrollend', updateMeasuredControls, true)
}

/** Browsers only render a part of a long list when it comes into view, and then send this event. */
const listPartRendered = 'contentvisibilityautostatechange'

/**
 * Called once, when a screen starts. From then on, `blockMovedControls` makes buttons and links ignore taps for a
 * moment if they appear or move to where the user may be about to tap. When users scroll or resize the window, they
 * expect this, so the new places are only measured. Key presses move the finger away from the last tap.
 */
export const ignoreTapsAfterLayoutShift = (): void => {
  window.addEventListener('click', onClick, true)
  window.addEventListener('keydown', forgetLastTap)

  observeScrolling()
  window.addEventListener('resize', updateMeasuredControls, true)
  window.addEventListener(listPartRendered, blockMovedControls, true)
  new MutationObserver(blockMovedControls).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden', 'disabled', 'class', 'aria-label'],
  })
}
