// Reloads a screen when the user pulls it down from its top. Used as `onFirstRender` of the screen, or called there.
import './pullToRefresh.css'
import { topmostCloseAction } from '../back'
import { reloadScreen } from '../navigation'
import { clearListCache } from './listCache'

/** How far the user has to pull, in pixels. */
const triggerDistance = 90

/** In an enlarged page, the user drags with one finger to see other parts. Only the whole window knows its scale. */
const isZoomedIn = () => (window.parent.visualViewport?.scale ?? 1) > 1

/** Lets the user reload the current screen by pulling it down. A spinner follows the finger meanwhile. */
export const pullToRefresh = () => {
  const indicator = document.createElement('span')
  indicator.className = 'pull_mark ring large'
  /** Where the finger touched the screen. Undefined while the user isn't pulling. */
  let startY: number | undefined
  let distance = 0

  const startPulling = ({ touches }: TouchEvent) => {
    const isAtTop = window.scrollY <= 0
    // An open dialog or panel handles the touch itself.
    const canPull = isAtTop && touches.length === 1 && !topmostCloseAction() && !isZoomedIn()
    startY = canPull ? touches[0]?.clientY : undefined
    distance = 0
  }

  /** Moves the spinner with the finger. It starts to turn once the user has pulled far enough. */
  const followFinger = ({ touches }: TouchEvent) => {
    if (startY === undefined) return
    const isAtTop = window.scrollY <= 0
    distance = isAtTop ? (touches[0]?.clientY ?? startY) - startY : 0
    // A finger that only taps can move a little, too.
    if (distance > 10 && !indicator.isConnected) document.body.append(indicator)
    indicator.style.setProperty('--pulled', `${Math.max(0, Math.min(distance, triggerDistance))}px`)
    indicator.classList.toggle('ready', distance >= triggerDistance)
  }

  const stopPulling = () => {
    startY = undefined
    indicator.remove()
  }

  /** Reloads the screen when the user lifts the finger after pulling far enough. */
  const reloadIfPulled = () => {
    if (startY === undefined || distance < triggerDistance) return stopPulling()
    // Otherwise, the screen would show the same rows again.
    clearListCache()
    reloadScreen()
  }

  // With this class, the style sheet turns off the browser's own reaction to pulling.
  document.documentElement.classList.add('pulls')
  window.addEventListener('touchstart', startPulling)
  window.addEventListener('touchmove', followFinger, { passive: true })
  window.addEventListener('touchend', reloadIfPulled)
  // The phone cancels a touch that it uses for a gesture of its own.
  window.addEventListener('touchcancel', stopPulling)
}
