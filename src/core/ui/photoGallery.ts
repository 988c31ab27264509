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
 * Stops a video. This is only possible by removing its player, so replaces the player by a copy. The copy is hidden, so
 * it only loads when the user comes back.
 */
const stopVideo = (video: Element) => video.replaceWith(video.cloneNode())

/** Called while the user swipes. Marks the thumbnail of the current slide, and stops the video of the slide before. */
const onSwipe = ({ currentTarget }: Event) => {
  const strip = currentTarget as HTMLElement
  const currentIndex = Math.round(strip.scrollLeft / strip.clientWidth)
  const thumbnails = strip.parentElement?.querySelectorAll('.photos_thumbnails button') ?? []
  thumbnails.forEach((thumbnail, index) => {
    const isCurrent = index === currentIndex
    const hasLeftSlide = thumbnail.ariaCurrent === 'true' && !isCurrent
    // Each slide has the same index as its thumbnail.
    const video = strip.children[index]?.querySelector('iframe')
    // With this attribute, the style sheet displays the video, and the shell opens no advertisement.
    video?.toggleAttribute('data-first', isCurrent)
    if (video && hasLeftSlide) stopVideo(video)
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
 * Returns a small picture for each slide. Tapping it scrolls to the slide. At first, the first slide is current. When
 * the user swipes, `onSwipe` marks another thumbnail.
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

interface PhotoSlideOptions {
  address: string
  name: string
  isFirst: boolean
  onTap: () => void
}

/** Returns a slide with a photo. */
const photoSlide = ({ address, name, isFirst, onTap }: PhotoSlideOptions) => html`
  <button type="button" class="photos_slide" aria-label="${uiText('enlarge')} : ${name}" @click=${onTap}>
    <img src=${address} alt=${name} loading=${isFirst ? 'eager' : 'lazy'}>
    <span class="photos_enlarge">${icon('zoom', 20)}</span>
  </button>`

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
  const placeholder = html`<div class="photos_slide none"><img src="img/webp/nofoto.webp" alt=""></div>`
  // Without photos, the user sees the video at once. `data-first` keeps the shell from opening an advertisement then.
  const beginsWithExtraSlide = addresses.length === 0
  return html`
    <div class="photos">
      <div class="photos_strip" @scroll=${onSwipe}>
        ${addresses.map((address, index) =>
          photoSlide({
            address,
            name: photoName(index),
            isFirst: index === 0,
            onTap: () => enlarge(address, name),
          }),
        )}
        ${extraSlides.map(({ content }) => html`<div class="photos_slide" ?data-first=${beginsWithExtraSlide}>${content}</div>`)}
        ${thumbnails.length ? nothing : placeholder}
      </div>
      ${thumbnails.length > 1 ? thumbnailBar(thumbnails) : nothing}
    </div>`
}
