// Displays the photos of an item. Users can select a photo with its thumbnail, and open the selected one at full size.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { redrawScreen } from '../currentScreen'
import { openDialog } from './dialog'
import { icon } from './icon'
import { partOfTotalText, uiText } from './texts/uiTexts'

// ---- A photo at full size ----

export const openPhotoViewer = (address: string, name: string): void => {
  const viewer = document.createElement('dialog')
  viewer.className = 'viewer'
  viewer.setAttribute('aria-label', name)
  // The upload server also stores a smaller copy of each photo, whose name contains "_RESIZE".
  const fullSizeAddress = address.replace(/_RESIZE/gi, '')
  render(
    html`
      <p class="viewer_wait"><span class="ring large"></span></p>
      <img src=${fullSizeAddress} alt=${name}>
      <button type="button" class="round viewer_close" aria-label=${uiText('close')} @click=${() => viewer.close()}>${icon('x')}</button>`,
    viewer,
  )
  openDialog(viewer)
}

// ---- All photos of an item ----

interface PhotoGalleryOptions {
  /** The name of the item, for screen readers. */
  name: string
  /** The addresses of the photos, beginning with the main photo. Empty addresses are left out. */
  pictures: string[]
  video?: { thumbnail: string; player: TemplateResult }
}

/** The address of the thumbnail that the user has tapped. No screen has more than one gallery. */
let selectedPicture = ''

const selectPicture = (picture: string) => {
  selectedPicture = picture
  redrawScreen()
}

const photoButton = (picture: string, name: string) => html`
  <button type="button" class="photos_selected" aria-label="${uiText('enlarge')} : ${name}" @click=${() => openPhotoViewer(picture, name)}>
    <img src=${picture} alt=${name}>
    <span class="photos_enlarge">${icon('zoom', 20)}</span>
  </button>`

const placeholder = html`<div class="photos_selected none"><img src="img/webp/nofoto.webp" alt=""></div>`

export const photoGallery = ({ name, pictures, video }: PhotoGalleryOptions): TemplateResult => {
  const [mainPhoto, ...otherPhotos] = pictures
  const addresses = [...pictures, video?.thumbnail ?? ''].filter(Boolean)
  // The selected picture may belong to another item: in a shop, all products open on the same screen.
  const selected = addresses.includes(selectedPicture) ? selectedPicture : mainPhoto

  const selectedView = () => {
    if (!selected) return placeholder
    if (selected === video?.thumbnail) return html`<div class="photos_selected">${video.player}</div>`
    return photoButton(selected, name)
  }

  const thumbnail = (picture: string, index: number, { length }: string[]) => html`
    <button type="button" aria-label="${name}, ${partOfTotalText(index + 1, length)}" aria-current=${picture === selected} @click=${() => selectPicture(picture)}>
      <img src=${picture} alt="" loading="lazy">
    </button>`

  return html`
    <div class="photos">
      ${selectedView()}
      ${otherPhotos.some(Boolean) ? html`<div class="photos_thumbnails">${addresses.map(thumbnail)}</div>` : nothing}
    </div>`
}
