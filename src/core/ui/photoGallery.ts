// The photos of an item: a strip to swipe through, with thumbnails. A tap on a photo opens it in full size.
import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import { partOfTotalText, uiText } from './uiTexts'

/** Loaded with the first gallery, because screens that only list items never need the viewer. */
let viewerModule: Promise<typeof import('./photoViewer')> | undefined

const enlarge = (address: string, name: string) =>
  void viewerModule?.then(({ openPhotoViewer }) => openPhotoViewer(address, name))

interface ExtraSlide {
  /** The address of the thumbnail. */
  picture: string
  name: string
  content: unknown
}

interface PhotoGalleryOptions {
  /** Names the item for screen readers. */
  name: string
  /** The addresses of the photos, the main one first. Empty ones are left out. */
  pictures: string[]
  /** Displayed after the photos, for example a video. */
  extraSlides?: ExtraSlide[]
}

/**
 * Called for each slide while the user swipes. If the slide contains a video, displays it when the slide is current, and
 * stops it when the user leaves the slide.
 */
const updateVideo = (slide: Element | undefined, wasCurrent: boolean, isCurrent: boolean) => {
  const video = slide?.querySelector('iframe')
  // With `data-first`, the style sheet displays the video, and the shell opens no advertisement.
  video?.toggleAttribute('data-first', isCurrent)
  const hasLeftSlide = wasCurrent && !isCurrent
  // A video only stops when its player is removed. The copy is hidden, so it only loads when the user comes back.
  if (hasLeftSlide) video?.replaceWith(video.cloneNode())
}

/** Called while the user swipes. Marks the thumbnail of the current slide, and stops the video of the slide before. */
const onSwipe = ({ currentTarget }: Event) => {
  const strip = currentTarget as HTMLElement
  const currentIndex = Math.round(strip.scrollLeft / strip.clientWidth)
  const thumbnails = strip.parentElement?.querySelectorAll('.photos_thumbnails button') ?? []
  thumbnails.forEach((thumbnail, index) => {
    const isCurrent = index === currentIndex
    const wasCurrent = thumbnail.ariaCurrent === 'true'
    // Each slide has the same index as its thumbnail.
    updateVideo(strip.children[index], wasCurrent, isCurrent)
    thumbnail.ariaCurrent = String(isCurrent)
  })
}

/** Returns a click handler for a thumbnail, which scrolls to its slide. */
const showSlide = (index: number) => (event: Event) => {
  const gallery = (event.currentTarget as HTMLElement).closest('.photos')
  const strip = gallery?.querySelector('.photos_strip') as HTMLElement
  strip.scrollTo({ left: index * strip.clientWidth })
}

/**
 * Returns the small pictures below the photos. Tapping a thumbnail scrolls to its slide. The first one is marked as
 * current until the user swipes.
 */
const thumbnailBar = (thumbnails: Pick<ExtraSlide, 'picture' | 'name'>[]) => html`
  <div class="photos_thumbnails">
    ${thumbnails.map(
      (thumbnail, index) => html`
        <button type="button" aria-label=${thumbnail.name} aria-current=${index === 0} @click=${showSlide(index)}>
          <img src=${thumbnail.picture} alt="" loading="lazy">
        </button>`,
    )}
  </div>`

/**
 * Returns the photos of an item side by side, followed by `extraSlides`, such as a video. If there are several slides,
 * thumbnails appear below them. If there are none, a placeholder appears.
 */
export const photoGallery = ({ name, pictures, extraSlides = [] }: PhotoGalleryOptions): TemplateResult => {
  // Start loading now, so that a tapped photo opens at once.
  viewerModule ??= import('./photoViewer')
  // "vide" is how the servers write that there is no photo.
  const addresses = pictures.filter(address => address && address !== 'vide')
  const photoName = (index: number) =>
    addresses.length > 1 ? `${name}, ${partOfTotalText(index + 1, addresses.length)}` : name
  const thumbnails = [...addresses.map((picture, index) => ({ picture, name: photoName(index) })), ...extraSlides]
  // Without photos, the video is visible at once. The shell then opens no advertisement, because of `data-first`.
  const beginsWithExtraSlide = addresses.length === 0
  return html`
    <div class="photos">
      <div class="photos_strip" @scroll=${onSwipe}>
        ${addresses.map(
          (address, index) => html`
            <button type="button" class="photos_slide" aria-label="${uiText('enlarge')} : ${photoName(index)}" @click=${() => enlarge(address, name)}>
              <img src=${address} alt=${photoName(index)} loading=${index ? 'lazy' : 'eager'}>
              <span class="photos_enlarge">${icon('zoom', 20)}</span>
            </button>`,
        )}
        ${extraSlides.map(({ content }) => html`<div class="photos_slide" ?data-first=${beginsWithExtraSlide}>${content}</div>`)}
        ${thumbnails.length ? nothing : html`<div class="photos_slide none"><img src="img/webp/nofoto.webp" alt=""></div>`}
      </div>
      ${thumbnails.length > 1 ? thumbnailBar(thumbnails) : nothing}
    </div>`
}
