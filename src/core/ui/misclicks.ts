// Prevents misclicks. If a button or link appears where the user may be about to tap something else, it ignores taps
// for a moment. Controls that stay in place react at once, and so do most that appear in an empty area.
//
// After each change on the screen, all controls are measured and compared with where they were before.
import { session } from '../storage/stores'

// ---- Where the buttons and links on the screen are ----

interface Point {
  x: number
  y: number
}

interface MeasuredControl {
  element: Element
  /** The text without numbers, because a sum or a count may change while the button stays the same. */
  label: string
  centre: Point
  width: number
  height: number
}

const isInside = ({ centre, width, height }: MeasuredControl, { x, y }: Point) =>
  Math.abs(centre.x - x) < width / 2 && Math.abs(centre.y - y) < height / 2

/** How many pixels a new screen still has to move sideways while it slides in. */
const currentSlideOffset = () => {
  const page = document.getElementById('AllPage')
  return page ? page.getBoundingClientRect().left - page.offsetLeft : 0
}

const measureControl = (element: Element, slideOffset = 0): MeasuredControl => {
  const { left, top, width, height } = element.getBoundingClientRect()
  const label = `${element.getAttribute('aria-label') ?? ''}${element.textContent}`.replace(/[\d\s.,]+/g, '')
  return { element, label, centre: { x: left + width / 2 - slideOffset, y: top + height / 2 }, width, height }
}

const isOnScreen = ({ centre, height }: MeasuredControl) =>
  centre.y + height / 2 > 0 && centre.y - height / 2 < window.innerHeight

/** Browsers skip the parts of long lists that are out of view, and measuring these would force them to be rendered. */
const isRendered = (element: Element) => element.checkVisibility?.({ contentVisibilityAuto: true }) ?? true

const measureControlsOnScreen = () => {
  const slideOffset = currentSlideOffset()
  return [...document.querySelectorAll('button:enabled, a')]
    .filter(isRendered)
    .map(element => measureControl(element, slideOffset))
    .filter(isOnScreen)
}

// ---- The last tap, in the coordinates of the app's window, because it may have opened this screen ----

const frameOrigin = (): Point => {
  const frame = window.frameElement?.getBoundingClientRect()
  return { x: frame?.left ?? 0, y: frame?.top ?? 0 }
}

const saveLastTap = ({ x, y }: Point) => {
  const origin = frameOrigin()
  // `waitUntilUserIsIdle.ts` needs the time, to notice a second tap in the same place.
  session.lastTap = `${x + origin.x} ${y + origin.y} ${Date.now()}`
}

const readLastTap = (): Point | undefined => {
  if (!session.lastTap) return undefined
  const [x = 0, y = 0] = session.lastTap.split(' ').map(Number)
  const origin = frameOrigin()
  return { x: x - origin.x, y: y - origin.y }
}

// ---- Blocking controls that have appeared or moved ----

// A control is blocked as long as an animation with one of these ids runs.
const tapBlockId = 'blocked'
/** Also blocks keys such as Enter, because the control had the focus when it was blocked. */
const tapAndKeyBlockId = 'blocked with focus'

/** Roughly the time that users need to notice a change on the screen. */
const blockMs = 600

/**
 * Makes a button or link ignore taps for a moment. Meanwhile, an animation fades it in, so that users see why it doesn't
 * react, and lets taps through, so that it doesn't look pressed. `onClick` stops these taps.
 */
export const blockTapsBriefly = (control: Element): void => {
  const id = control === document.activeElement ? tapAndKeyBlockId : tapBlockId
  control.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, { duration: blockMs, id })
}

/** False if the label of the control has changed, because a tap may now do something else. */
const wasSameControlAt = (point: Point, { element, label }: MeasuredControl, previousControls: MeasuredControl[]) =>
  previousControls.some(
    previous => previous.element === element && previous.label === label && isInside(previous, point),
  )

const isMisclickLikely = (control: MeasuredControl, previousControls: MeasuredControl[], lastTap?: Point) => {
  // The user's finger is probably still where they last tapped, so block any control that is new there.
  const isUnderFinger = lastTap !== undefined && isInside(control, lastTap)
  if (isUnderFinger) return !wasSameControlAt(lastTap, control, previousControls)

  if (wasSameControlAt(control.centre, control, previousControls)) return false
  // The user may have wanted to tap the control that was there before.
  const hasReplacedAnother = previousControls.some(previous => isInside(previous, control.centre))
  // Dialogs can open just when the user wants to tap something else, so block their new controls.
  const isInDialog = control.element.closest('dialog') !== null
  return hasReplacedAnother || isInDialog
}

/** The controls after the last change on the screen. Undefined while the user scrolls. */
let measuredControls: MeasuredControl[] | undefined = []

const updateMeasuredControls = () => {
  measuredControls = measureControlsOnScreen()
}

/** The current tab, back buttons and photos. Tapping them by mistake does no harm. */
const harmlessControls = 'nav [aria-current="page"], .page_head > .round, .photos *, .enlarges'

const blockMovedControls = () => {
  const previousControls = measuredControls
  const currentControls = measureControlsOnScreen()
  measuredControls = currentControls
  // Users expect controls to move while they scroll.
  if (!previousControls) return
  const lastTap = readLastTap()
  for (const control of currentControls) {
    if (control.element.matches(harmlessControls)) continue
    if (isMisclickLikely(control, previousControls, lastTap)) blockTapsBriefly(control.element)
  }
}

const observeScrolling = () => {
  let scrollEndTimer: ReturnType<typeof setTimeout>
  const onScroll = () => {
    measuredControls = undefined
    clearTimeout(scrollEndTimer)
    // WebViews before 114 have no `scrollend` event, so also use a timer to detect the end of scrolling.
    scrollEndTimer = setTimeout(updateMeasuredControls, 100)
  }
  window.addEventListener('scroll', onScroll, { capture: true, passive: true })
  window.addEventListener('scrollend', updateMeasuredControls, true)
}

// ---- Taps on blocked controls ----

const findBlockedControls = (...blockIds: string[]) =>
  document
    .getAnimations()
    .filter(({ id }) => blockIds.includes(id))
    .map(({ effect }) => (effect as KeyframeEffect).target as HTMLElement)

/** Whether the user has tapped a blocked control. */
const isBlockedTap = ({ x, y }: MouseEvent) => {
  const blockedControls = findBlockedControls(tapBlockId, tapAndKeyBlockId)
  if (!blockedControls.length) return false
  // The browser only reports what is behind a blocked control, so let these controls take taps while asking for the
  // element in front.
  for (const { style } of blockedControls) style.setProperty('pointer-events', 'auto', 'important')
  const tapped = document.elementFromPoint(x, y)
  for (const { style } of blockedControls) style.removeProperty('pointer-events')
  return blockedControls.some(control => control.contains(tapped))
}

/** If the user only moved the focus to a control after it was blocked, they press the key on purpose. */
const isBlockedKeyPress = (focused: Element) =>
  findBlockedControls(tapAndKeyBlockId).some(control => control.contains(focused))

const onClick = (event: MouseEvent) => {
  const isFromScript = !event.isTrusted
  if (isFromScript) return
  const control = event.target as Element
  // A click that comes from a key such as Enter has a click count of 0, and no position.
  const isFromKeyboard = event.detail === 0
  const isBlocked = isFromKeyboard ? isBlockedKeyPress(control) : isBlockedTap(event)
  if (isBlocked) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else {
    // Remember this position: if another control suddenly appears here, it has to ignore taps for a moment.
    saveLastTap(isFromKeyboard ? measureControl(control).centre : event)
  }
}

export const ignoreTapsAfterLayoutShift = (): void => {
  window.addEventListener('click', onClick, true)
  // When the user types, their finger is no longer where they last tapped.
  window.addEventListener('keydown', () => {
    session.lastTap = ''
  })

  // Users expect controls to move when they scroll, turn the phone or open the keyboard. In these cases, only measure
  // the controls again, and don't block any.
  observeScrolling()
  window.addEventListener('resize', updateMeasuredControls, true)
  // Other changes can move controls unexpectedly. This event means that a part of a long list has come into view.
  window.addEventListener('contentvisibilityautostatechange', blockMovedControls, true)
  new MutationObserver(blockMovedControls).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden', 'disabled', 'class', 'aria-label'],
  })
}
