import { html, render } from 'lit-html'
import { openDialog } from './dialog'
import { spinner } from './feedback'
import { icon } from './icon'
import { uiText } from './texts/uiTexts'

/** The upload server also stores a smaller copy of each photo, whose name contains "_RESIZE". */
const fullSizeAddress = (address: string) => address.replace(/_RESIZE/gi, '')

const doubleTapMs = 300

export const openPhotoViewer = (address: string, name: string): void => {
  const viewer = document.createElement('dialog')
  viewer.className = 'viewer'
  viewer.setAttribute('aria-label', name)

  let lastTapTime = 0
  const toggleZoom = ({ clientX, clientY, currentTarget, timeStamp }: MouseEvent) => {
    // A double tap zooms only once.
    const isDoubleTap = timeStamp - lastTapTime < doubleTapMs
    lastTapTime = timeStamp
    if (isDoubleTap) return
    const area = currentTarget as HTMLElement
    const isZoomedIn = area.classList.toggle('zoomed_in')
    area.setAttribute('aria-pressed', String(isZoomedIn))
    // Scroll so that the tapped part of the photo stays under the finger.
    area.scrollTo(
      (clientX / window.innerWidth) * area.scrollWidth - clientX,
      (clientY / window.innerHeight) * area.scrollHeight - clientY,
    )
  }

  const removeSpinner = () => viewer.querySelector('.viewer_wait')?.remove()
  const showSmallerCopy = {
    // Only once. Otherwise, a smaller copy that can't be loaded either would be requested again and again.
    once: true,
    handleEvent: ({ target }: Event) => {
      removeSpinner()
      const image = target as HTMLImageElement
      image.src = address
    },
  }

  render(
    html`
      <p class="viewer_wait">${spinner()}</p>
      <button type="button" class="viewer_area" aria-label=${uiText('enlarge')} aria-pressed="false" @click=${toggleZoom}>
        <img src=${fullSizeAddress(address)} alt=${name} @load=${removeSpinner} @error=${showSmallerCopy}>
      </button>
      <button type="button" class="round viewer_close" aria-label=${uiText('close')} @click=${() => viewer.close()}>${icon('x')}</button>`,
    viewer,
  )
  openDialog(viewer)
}
