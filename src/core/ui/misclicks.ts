// Prevents misclicks. If a button or link appears where the user may be about to tap something else, it ignores taps
// for a moment. Controls that stay in place react at once, and so do most that appear in an empty area.
//
// After each change on the screen, all controls are measured and compared with where they were before.
import { session } from '../storage/stores'

interface Point {
  x: number
  y: number
}

/** A button or link, with the position and size that were last measured. */
interface MeasuredControl {
  element: Element
  /** The text without numbers, because a sum or a count may change while the button stays the same. */
  label: string
  centre: Point
  width: number
  height: number
}

/**
 * How long a control ignores taps after it has appeared or moved. This is roughly the time that users need to notice a
 * change on the screen.
 */
const misclickGuardMs = 600

/**
 * Matches controls that needn't ignore taps, because tapping them by mistake does no harm: back buttons, the current
 * tab, and photos.
 */
const harmlessControls = 'nav [aria-current="page"], .page_head > .round, .photos *, .enlarges'

/** The buttons and links that were on the screen after its last change. */
let measuredControls: MeasuredControl[] = []
/** Whether the user has scrolled since the controls were last measured. */
let hasScrolled = false

// ---- Measuring the controls ----

const isInside = ({ centre, width, height }: MeasuredControl, { x, y }: Point) =>
  Math.abs(centre.x - x) < width / 2 && Math.abs(centre.y - y) < height / 2

/**
 * Returns how many pixels a new screen still has to move sideways while it slides in. Subtract this from the position
 * of a control to get its position after the animation.
 */
const currentSlideOffset = () => {
  const page = document.getElementById('AllPage')
  return page ? page.getBoundingClientRect().left - page.offsetLeft : 0
}

/** Returns the position, size and label of a control. `slideOffset` is the result of `currentSlideOffset`. */
const measure = (element: Element, slideOffset = 0): MeasuredControl => {
  const { left, top, width, height } = element.getBoundingClientRect()
  const label = `${element.ariaLabel ?? ''}${element.textContent}`.replace(/[\d\s.,]+/g, '')
  return { element, label, centre: { x: left + width / 2 - slideOffset, y: top + height / 2 }, width, height }
}

const isOnScreen = ({ centre, height }: MeasuredControl) =>
  centre.y + height / 2 > 0 && centre.y - height / 2 < window.innerHeight

/**
 * Whether the browser has rendered an element. Browsers skip the parts of long lists that are out of view, and
 * measuring these parts would force the browser to render them.
 */
const isRendered = (element: Element) => element.checkVisibility?.({ contentVisibilityAuto: true }) ?? true

/**
 * Returns the position, size and label of each button and link on the screen. While a new screen slides in, returns the
 * positions after the animation.
 */
const measureControls = (): MeasuredControl[] => {
  const slideOffset = currentSlideOffset()
  return [...document.querySelectorAll('button:enabled, a')]
    .filter(isRendered)
    .map(element => measure(element, slideOffset))
    .filter(isOnScreen)
}

/** Stores the positions of the controls, so that the next change on the screen shows which of them have moved. */
const updateMeasuredControls = () => {
  measuredControls = measureControls()
  // The new measurements already take the scrolling into account.
  hasScrolled = false
}

// ---- The last tap, in the coordinates of the app's window, because it may have opened this screen ----

/** Returns the position of the current document in the app's window. */
const frameOrigin = (): Point => {
  const frame = window.frameElement?.getBoundingClientRect()
  return { x: frame?.left ?? 0, y: frame?.top ?? 0 }
}

/** Stores where and when the user has tapped, for this screen and for the screen that the tap may open. */
const saveLastTap = ({ x, y }: Point) => {
  const origin = frameOrigin()
  // `waitUntilUserIsIdle.ts` needs the time, to notice a second tap in the same place.
  session.lastTap = `${x + origin.x} ${y + origin.y} ${Date.now()}`
}

/** Returns the position of the user's last tap, in the coordinates of the current document. */
const readLastTap = (): Point | undefined => {
  if (!session.lastTap) return undefined
  const [x = 0, y = 0] = session.lastTap.split(' ').map(Number)
  const origin = frameOrigin()
  return { x: x - origin.x, y: y - origin.y }
}

/** Forgets where the user last tapped. Called when the user types, because their finger has moved. */
const forgetLastTap = () => {
  session.lastTap = ''
}

// ---- Blocking controls ----

// The id of the animation that blocks a control. The control ignores taps while the animation runs.
const tapBlockId = 'blocked'
/**
 * The id of the animation that blocks not only taps, but also keys such as Enter. Used for a control that had the focus
 * when it was blocked.
 */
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
 * Whether a control was already at this point before the last change on the screen. False if its label has changed,
 * because a tap may now do something else.
 */
const wasAlreadyAt = (point: Point, { element, label }: MeasuredControl, previousControls: MeasuredControl[]) =>
  previousControls.some(
    previous => previous.element === element && previous.label === label && isInside(previous, point),
  )

/** Whether the user could tap a control by mistake, because it has just appeared or moved. */
const isMisclickLikely = (control: MeasuredControl, previousControls: MeasuredControl[], lastTap?: Point) => {
  // The user's finger is probably still where they last tapped, so block any control that is new there.
  const isUnderFinger = lastTap !== undefined && isInside(control, lastTap)
  if (isUnderFinger) return !wasAlreadyAt(lastTap, control, previousControls)

  if (wasAlreadyAt(control.centre, control, previousControls)) return false
  // The user may have wanted to tap the control that was there before.
  const hasReplacedAnother = previousControls.some(previous => isInside(previous, control.centre))
  // Dialogs can open just when the user wants to tap something else, so block their new controls.
  const isInDialog = control.element.closest('dialog') !== null
  return hasReplacedAnother || isInDialog
}

/**
 * Briefly blocks controls that have just appeared or moved to a place where the user may be about to tap. Called after
 * each change on the screen.
 */
const blockMovedControls = () => {
  // Keep these two values, because `updateMeasuredControls` replaces them.
  const previousControls = measuredControls
  const hasScrolledSinceMeasuring = hasScrolled
  updateMeasuredControls()
  // Users expect controls to move when they scroll, so block none of them.
  if (hasScrolledSinceMeasuring) return
  const lastTap = readLastTap()
  for (const control of measuredControls) {
    if (control.element.matches(harmlessControls)) continue
    if (isMisclickLikely(control, previousControls, lastTap)) blockTapsBriefly(control.element)
  }
}

// ---- Ignoring taps on blocked controls ----

/** Returns the element at the point that the user has tapped, even if the element is blocked. */
const elementAt = ({ x, y }: Point, blockedControls: HTMLElement[]) => {
  // Blocked controls let taps through, so the browser would return the element behind them.
  for (const { style } of blockedControls) style.setProperty('pointer-events', 'auto', 'important')
  const element = document.elementFromPoint(x, y)
  for (const { style } of blockedControls) style.removeProperty('pointer-events')
  return element
}

/** Whether the user has tapped a blocked control. */
const isBlockedTap = (event: MouseEvent) => {
  const blockedControls = findBlockedControls()
  if (!blockedControls.length) return false
  const tapped = elementAt(event, blockedControls)
  return blockedControls.some(control => control.contains(tapped))
}

/**
 * Whether the user has pressed a key such as Enter on a control that already had the focus when it was blocked. If the
 * user only moved the focus there afterwards, they press the key on purpose.
 */
const isBlockedKeyPress = (focused: Element) =>
  findBlockedControls([tapAndKeyBlockId]).some(control => control.contains(focused))

/**
 * Whether a click event comes from a key such as Enter, pressed on the focused control. Such events have a click count
 * of 0, and no position.
 */
const isFromKeyboard = ({ detail: clickCount }: MouseEvent) => clickCount === 0

const isBlockedClick = (event: MouseEvent) =>
  isFromKeyboard(event) ? isBlockedKeyPress(event.target as Element) : isBlockedTap(event)

/** Returns the point that the user has tapped, or the centre of the control on which they have pressed a key. */
const clickedPoint = (event: MouseEvent): Point =>
  isFromKeyboard(event) ? measure(event.target as Element).centre : event

/** Ignores clicks on blocked controls, and stores the position of all other clicks. */
const onClick = (event: MouseEvent) => {
  const isFromScript = !event.isTrusted
  if (isFromScript) return
  // The control has just appeared or moved, so the user probably meant what was there before.
  if (isBlockedClick(event)) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else {
    // Remember this position: if another control suddenly appears here, it has to ignore taps for a moment.
    saveLastTap(clickedPoint(event))
  }
}

/** Measures the controls again when the user has scrolled. */
const observeScrolling = () => {
  let scrollEndTimer: ReturnType<typeof setTimeout>
  const onScroll = () => {
    // Keeps the controls from being blocked, because users see them move while they scroll.
    hasScrolled = true
    clearTimeout(scrollEndTimer)
    // WebViews before 114 have no `scrollend` event, so also use a timer to detect the end of scrolling.
    scrollEndTimer = setTimeout(updateMeasuredControls, 100)
  }
  window.addEventListener('scroll', onScroll, { capture: true, passive: true })
  window.addEventListener('scrollend', updateMeasuredControls, true)
}

/** The event that browsers send when a part of a long list comes into view and is rendered. */
const listPartRendered = 'contentvisibilityautostatechange'

/**
 * Makes buttons and links ignore taps for a moment if they suddenly appear in a place where the user may be about to
 * tap. Called once, when a screen starts.
 */
export const ignoreTapsAfterLayoutShift = (): void => {
  window.addEventListener('click', onClick, true)
  // When the user types, their finger is no longer where they last tapped.
  window.addEventListener('keydown', forgetLastTap)

  // Users expect controls to move when they scroll, turn the phone or open the keyboard. In these cases, only measure
  // the controls again, and don't block any.
  observeScrolling()
  window.addEventListener('resize', updateMeasuredControls, true)
  // Other changes can move controls unexpectedly, so moved controls ignore taps for a moment.
  window.addEventListener(listPartRendered, blockMovedControls, true)
  new MutationObserver(blockMovedControls).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden', 'disabled', 'class', 'aria-label'],
  })
}
