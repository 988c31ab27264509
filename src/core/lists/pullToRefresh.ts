// Pulling a screen down from its top loads it anew. A screen states it as its `bind`, or calls it there.
import './pullToRefresh.css'
import { topmostCloseAction } from '../back'
import { reloadScreen } from '../navigation'
import { clearListCache } from './listCache'

/** How far a finger has to pull. */
const enough = 90

/** In a page that two fingers have enlarged, one finger moves about. Only the whole window knows. */
const isEnlarged = () => (window.parent.visualViewport?.scale ?? 1) > 1

export const pullToRefresh = () => {
  const mark = document.createElement('span')
  mark.className = 'pull_mark ring large'
  let start: number | undefined
  let pulled = 0

  document.documentElement.classList.add('pulls')
  window.addEventListener('touchstart', ({ touches }) => {
    // What lies on top is dragged for itself.
    const pulls = window.scrollY <= 0 && touches.length === 1 && !topmostCloseAction() && !isEnlarged()
    start = pulls ? touches[0]?.clientY : undefined
    pulled = 0
  })
  window.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (start === undefined) return
      pulled = window.scrollY <= 0 ? (touches[0]?.clientY ?? start) - start : 0
      if (pulled > 10 && !mark.isConnected) document.body.append(mark)
      mark.style.setProperty('--pulled', `${Math.max(0, Math.min(pulled, enough))}px`)
      mark.classList.toggle('ready', pulled >= enough)
    },
    { passive: true },
  )
  const end = () => {
    start = undefined
    mark.remove()
  }
  // The phone takes the finger for a gesture of its own.
  window.addEventListener('touchcancel', end)
  window.addEventListener('touchend', () => {
    if (start === undefined || pulled < enough) return end()
    clearListCache()
    reloadScreen()
  })
}
