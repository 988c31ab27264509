// One picture over the whole screen.
import { html, render } from 'lit-html'
import { openDialog } from './dialog'
import { icon } from './icon'
import { spinner } from './state'
import { uiText } from './uiTexts'

/** The upload server keeps a reduced picture beside the full one. */
const fullPicture = (address: string) => address.replace(/_RESIZE/gi, '')

/** The longest pause within a double tap. */
const pause = 300

/** Shows a picture in its full size over the screen. A tap or a double tap brings it closer, another one back. */
export const openPhotoViewer = (address: string, name: string) => {
  const viewer = document.createElement('dialog')
  viewer.className = 'viewer'
  viewer.ariaLabel = name
  let last = 0
  const closer = ({ clientX, clientY, currentTarget, timeStamp }: MouseEvent) => {
    const isSecond = timeStamp - last < pause
    last = timeStamp
    if (isSecond) return
    const area = currentTarget as HTMLElement
    const near = area.classList.toggle('near')
    area.ariaPressed = String(near)
    area.scrollTo(
      (clientX / window.innerWidth) * area.scrollWidth - clientX,
      (clientY / window.innerHeight) * area.scrollHeight - clientY,
    )
  }
  const arrived = () => viewer.querySelector('.viewer_wait')?.remove()
  /** Without the full one, the reduced one has to do. */
  const reduced = {
    once: true,
    handleEvent: ({ target }: Event) => {
      arrived()
      Object.assign(target as HTMLImageElement, { src: address })
    },
  }
  render(
    html`
      <p class="viewer_wait">${spinner()}</p>
      <button type="button" class="viewer_area" aria-label=${uiText('enlarge')} aria-pressed="false" @click=${closer}>
        <img src=${fullPicture(address)} alt=${name} @load=${arrived} @error=${reduced}>
      </button>
      <button type="button" class="round viewer_close" aria-label=${uiText('close')} @click=${() => viewer.close()}>${icon('x')}</button>`,
    viewer,
  )
  openDialog(viewer)
}
