// Reloads a screen when the user pulls it down from the top.
import './pullToRefresh.css'
import { getCloseDialogOrPanelAction } from '../back'
import { reloadScreen } from '../navigation'
import { clearListCache } from './listCache'

/** How far the user has to pull to reload the screen, in pixels. */
const triggerDistance = 90

/** Shorter movements don't count as pulling, because the finger also moves a few pixels during a tap. */
const maxTapMovement = 10

/**
 * Whether the user has zoomed in. Dragging a finger then moves the enlarged page, so it must not reload the screen.
 * Only the app's window knows the zoom level, not the frame of this screen.
 */
const isZoomedIn = () => (window.parent.visualViewport?.scale ?? 1) > 1

/** Lets the user reload the current screen by pulling it down. A spinner follows the finger while they pull. */
export const enablePullToRefresh = (): void => {
  const indicator = document.createElement('span')
  indicator.className = 'pull_mark ring large'
  /** Where the finger touched the screen, or undefined if the user isn't pulling. */
  let startY: number | undefined
  let distance = 0

  /** Remembers where the finger touches the screen, if pulling can start there. */
  const startPulling = ({ touches }: TouchEvent) => {
    startY = undefined
    distance = 0
    const isAtTop = window.scrollY <= 0
    const hasOneFinger = touches.length === 1
    if (!isAtTop || !hasOneFinger) return
    // The user may be scrolling in an open dialog or panel.
    const isPartOpen = getCloseDialogOrPanelAction() !== undefined
    if (isPartOpen || isZoomedIn()) return
    startY = touches[0]?.clientY
  }

  /** Moves the spinner with the finger. The spinner starts to turn when the user has pulled far enough. */
  const followFinger = ({ touches }: TouchEvent) => {
    if (startY === undefined) return
    // Pulling only counts while the page is scrolled to the top. The user may have scrolled down since the touch began.
    const isAtTop = window.scrollY <= 0
    distance = isAtTop ? (touches[0]?.clientY ?? startY) - startY : 0
    const isPulling = distance > maxTapMovement
    if (isPulling && !indicator.isConnected) document.body.append(indicator)
    indicator.style.setProperty('--pulled', `${Math.max(0, Math.min(distance, triggerDistance))}px`)
    indicator.classList.toggle('ready', distance >= triggerDistance)
  }

  const stopPulling = () => {
    startY = undefined
    indicator.remove()
  }

  /** Reloads the screen if the user has pulled far enough before lifting the finger. */
  const reloadIfPulled = () => {
    const hasPulledFarEnough = startY !== undefined && distance >= triggerDistance
    if (!hasPulledFarEnough) return stopPulling()
    // Clear the cache, so that the screen requests new rows.
    clearListCache()
    reloadScreen()
  }

  // This class turns off the browser's own pull-to-refresh.
  document.documentElement.classList.add('pulls')
  window.addEventListener('touchstart', startPulling)
  window.addEventListener('touchmove', followFinger, { passive: true })
  window.addEventListener('touchend', reloadIfPulled)
  // The phone cancels a touch when it treats the touch as a system gesture.
  window.addEventListener('touchcancel', stopPulling)
}
