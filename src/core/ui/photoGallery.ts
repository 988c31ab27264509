// Displays the photos of an item, with thumbnails. Users can swipe through the photos, and tap one to open it at full
// size.
import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import { partOfTotalText, uiText } from './texts/uiTexts'

/** Loads the photo viewer on demand, because many screens have no photos. After a failure, the next call tries again. */
const loadPhotoViewer = () => import('./photoViewer').catch(() => undefined)

const enlarge = async (address: string, name: string) => {
  const viewer = await loadPhotoViewer()
  viewer?.openPhotoViewer(address, name)
}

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

/** The style sheet only displays the video with `data-visible`. */
const updateVideo = (video: HTMLIFrameElement, isVisible: boolean, wasVisible: boolean) => {
  video.toggleAttribute('data-visible', isVisible)
  // Only removing a video stops it, so replace it with a copy, which loads when the user comes back.
  if (wasVisible && !isVisible) video.replaceWith(video.cloneNode())
}

const onSwipe = ({ currentTarget }: Event) => {
  const strip = currentTarget as HTMLElement
  const currentIndex = Math.round(strip.scrollLeft / strip.clientWidth)
  const thumbnails = strip.parentElement?.querySelectorAll('.photos_thumbnails button') ?? []
  thumbnails.forEach((thumbnail, index) => {
    const isCurrent = index === currentIndex
    const wasCurrent = thumbnail.getAttribute('aria-current') === 'true'
    thumbnail.setAttribute('aria-current', String(isCurrent))
    const video = strip.children[index]?.querySelector('iframe')
    if (video) updateVideo(video, isCurrent, wasCurrent)
  })
}

const showSlide = ({ currentTarget }: Event, index: number) => {
  const gallery = (currentTarget as HTMLElement).closest('.photos')
  const strip = gallery?.querySelector('.photos_strip') as HTMLElement
  strip.scrollTo({ left: index * strip.clientWidth })
}

const thumbnailBar = (thumbnails: Pick<ExtraSlide, 'picture' | 'name'>[]) => html`
  <div class="photos_thumbnails">
    ${thumbnails.map(
      (thumbnail, index) => html`
        <button type="button" aria-label=${thumbnail.name} aria-current=${index === 0} @click=${(event: Event) => showSlide(event, index)}>
          <img src=${thumbnail.picture} alt="" loading="lazy">
        </button>`,
    )}
  </div>`

interface PhotoSlideOptions {
  picture: string
  name: string
  isMainPhoto: boolean
  onTap: () => void
}

const photoSlide = ({ picture, name, isMainPhoto, onTap }: PhotoSlideOptions) => html`
  <button type="button" class="photos_slide" aria-label="${uiText('enlarge')} : ${name}" @click=${onTap}>
    <img src=${picture} alt=${name} loading=${isMainPhoto ? 'eager' : 'lazy'}>
    <span class="photos_enlarge">${icon('zoom', 20)}</span>
  </button>`

const placeholder = html`<div class="photos_slide none"><img src="img/webp/nofoto.webp" alt=""></div>`

export const photoGallery = ({ name, pictures, extraSlides = [] }: PhotoGalleryOptions): TemplateResult => {
  // Load the photo viewer now, so that a tapped photo opens at once.
  void loadPhotoViewer()
  const photos = pictures.filter(Boolean).map((picture, index, { length }) => ({
    picture,
    name: length > 1 ? `${name}, ${partOfTotalText(index + 1, length)}` : name,
  }))
  const slideCount = photos.length + extraSlides.length
  return html`
    <div class="photos">
      <div class="photos_strip" @scroll=${onSwipe}>
        ${photos.map((photo, index) =>
          photoSlide({ ...photo, isMainPhoto: index === 0, onTap: () => enlarge(photo.picture, name) }),
        )}
        ${extraSlides.map(slide => html`<div class="photos_slide">${slide.content}</div>`)}
        ${slideCount ? nothing : placeholder}
      </div>
      ${slideCount > 1 ? thumbnailBar([...photos, ...extraSlides]) : nothing}
    </div>`
}
