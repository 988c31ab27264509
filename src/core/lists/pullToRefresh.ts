// Reloads a screen when the user pulls it down from the top.
import './pullToRefresh.css'
import { reloadScreen } from '../navigation'
import { clearListCache } from '../storage/listCache'

/** How far the user has to pull, in pixels. */
const triggerDistance = 90

/**
 * While the user has zoomed in, a finger moves the enlarged page, so it must not reload the screen. Only the app's
 * window knows the zoom level, not the frame of this screen.
 */
const isZoomedIn = () => (window.parent.visualViewport?.scale ?? 1) > 1

export const enablePullToRefresh = (): void => {
  const indicator = document.createElement('span')
  indicator.className = 'pull_mark ring large'
  /** Where the finger touched the screen. Undefined if the user isn't pulling. */
  let startY: number | undefined
  let distance = 0

  const startPulling = ({ touches }: TouchEvent) => {
    startY = undefined
    distance = 0
    if (window.scrollY > 0 || touches.length !== 1) return
    const isScrollingInDialog = document.querySelector('dialog[open]') !== null
    if (isScrollingInDialog || isZoomedIn()) return
    startY = touches[0]?.clientY
  }

  const followFinger = ({ touches }: TouchEvent) => {
    if (startY === undefined) return
    // Pulling only counts while the page is scrolled to the top. The user may have scrolled down since the touch began.
    const isAtTop = window.scrollY <= 0
    distance = isAtTop ? (touches[0]?.clientY ?? startY) - startY : 0
    // During a tap, the finger also moves a few pixels.
    const isPulling = distance > 10
    if (isPulling && !indicator.isConnected) document.body.append(indicator)
    indicator.style.setProperty('--pulled', `${Math.max(0, Math.min(distance, triggerDistance))}px`)
    indicator.classList.toggle('ready', distance >= triggerDistance)
  }

  const stopPulling = () => {
    startY = undefined
    indicator.remove()
  }

  const reloadIfPulled = () => {
    const hasPulledFarEnough = startY !== undefined && distance >= triggerDistance
    if (!hasPulledFarEnough) return stopPulling()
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
