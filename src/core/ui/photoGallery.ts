// Displays the photos of an item, with thumbnails. Users can swipe through the photos, and tap one to open it at full
// size.
import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import { partOfTotalText, uiText } from './uiTexts'

/**
 * The module that displays photos at full size. Loaded when the first gallery appears, because many screens have none.
 */
let viewerModule: Promise<typeof import('./photoViewer')> | undefined

const preloadViewer = () => {
  viewerModule ??= import('./photoViewer')
}

const enlarge = (address: string, name: string) =>
  void viewerModule?.then(({ openPhotoViewer }) => openPhotoViewer(address, name))

interface ExtraSlide {
  /** The address of the thumbnail. */
  picture: string
  name: string
  content: unknown
}

interface PhotoGalleryOptions {
  /** The name of the item, for screen readers. */
  name: string
  /** The addresses of the photos, beginning with the main photo. Empty addresses are left out. */
  pictures: string[]
  /** Slides that follow the photos, for example a video. */
  extraSlides?: ExtraSlide[]
}

/**
 * Stops a hidden video by replacing its player with a copy, because only removing the player stops it. The copy loads
 * when the user comes back.
 */
const stopVideo = (video: Element) => video.replaceWith(video.cloneNode())

/**
 * Marks the video that the user sees. The style sheet displays this video, and the shell opens no advertisement over
 * it.
 */
const displayedVideoAttribute = 'data-first'

/** Shows the video of the current slide, and stops the video of a slide that the user has just left. */
const updateVideo = (video: Element, isCurrent: boolean, wasCurrent: boolean) => {
  video.toggleAttribute(displayedVideoAttribute, isCurrent)
  if (wasCurrent && !isCurrent) stopVideo(video)
}

/**
 * While the user swipes, marks the thumbnail of the current slide, shows its video, and stops the video of the slide
 * that the user has left.
 */
const onSwipe = ({ currentTarget }: Event) => {
  const strip = currentTarget as HTMLElement
  const currentIndex = Math.round(strip.scrollLeft / strip.clientWidth)
  const thumbnails = strip.parentElement?.querySelectorAll('.photos_thumbnails button') ?? []
  thumbnails.forEach((thumbnail, index) => {
    const isCurrent = index === currentIndex
    const wasCurrent = thumbnail.ariaCurrent === 'true'
    const video = strip.children[index]?.querySelector('iframe')
    if (video) updateVideo(video, isCurrent, wasCurrent)
    thumbnail.ariaCurrent = String(isCurrent)
  })
}

/** Scrolls to the slide whose thumbnail the user has tapped. */
const showSlide = ({ currentTarget }: Event, index: number) => {
  const gallery = (currentTarget as HTMLElement).closest('.photos')
  const strip = gallery?.querySelector('.photos_strip') as HTMLElement
  strip.scrollTo({ left: index * strip.clientWidth })
}

/**
 * Returns a thumbnail for each slide. Tapping a thumbnail scrolls to its slide. The first thumbnail is marked as the
 * current one until the user swipes.
 */
const thumbnailBar = (thumbnails: Pick<ExtraSlide, 'picture' | 'name'>[]) => html`
  <div class="photos_thumbnails">
    ${thumbnails.map(
      (thumbnail, index) => html`
        <button type="button" aria-label=${thumbnail.name} aria-current=${index === 0} @click=${(event: Event) => showSlide(event, index)}>
          <img src=${thumbnail.picture} alt="" loading="lazy">
        </button>`,
    )}
  </div>`

/**
 * Returns the name of a photo for screen readers: the name of the item, and the number of the photo if there are
 * several.
 */
const photoName = (itemName: string, index: number, count: number) =>
  count > 1 ? `${itemName}, ${partOfTotalText(index + 1, count)}` : itemName

interface PhotoSlideOptions {
  picture: string
  name: string
  isFirst: boolean
  onTap: () => void
}

/** Returns a slide with a photo. */
const photoSlide = ({ picture, name, isFirst, onTap }: PhotoSlideOptions) => html`
  <button type="button" class="photos_slide" aria-label="${uiText('enlarge')} : ${name}" @click=${onTap}>
    <img src=${picture} alt=${name} loading=${isFirst ? 'eager' : 'lazy'}>
    <span class="photos_enlarge">${icon('zoom', 20)}</span>
  </button>`

/**
 * Returns a slide for content other than a photo, such as a video. If the item has no photos, the user sees this slide
 * first, and `data-first` keeps advertisements from covering it.
 */
const extraSlide = ({ content }: ExtraSlide, isAfterPhotos: boolean) =>
  html`<div class="photos_slide" ?data-first=${!isAfterPhotos}>${content}</div>`

const placeholder = html`<div class="photos_slide none"><img src="img/webp/nofoto.webp" alt=""></div>`

/** Whether this is the address of a photo. The servers send "vide" if there is no photo. */
const isPhotoAddress = (address: string) => Boolean(address) && address !== 'vide'

/** Returns a gallery of an item's photos, followed by `extraSlides`, such as a video. */
export const photoGallery = ({ name, pictures, extraSlides = [] }: PhotoGalleryOptions): TemplateResult => {
  // Load the photo viewer now, so that a tapped photo opens at once.
  preloadViewer()
  const photos = pictures
    .filter(isPhotoAddress)
    // Screen readers announce the name. It contains a number if there are several photos.
    .map((picture, index, { length }) => ({ picture, name: photoName(name, index, length) }))
  const hasPhotos = photos.length > 0
  const slideCount = photos.length + extraSlides.length
  return html`
    <div class="photos">
      <div class="photos_strip" @scroll=${onSwipe}>
        ${photos.map((photo, index) =>
          photoSlide({ ...photo, isFirst: index === 0, onTap: () => enlarge(photo.picture, name) }),
        )}
        ${extraSlides.map(slide => extraSlide(slide, hasPhotos))}
        ${slideCount ? nothing : placeholder}
      </div>
      ${slideCount > 1 ? thumbnailBar([...photos, ...extraSlides]) : nothing}
    </div>`
}
