// Pictures of one thing: a strip that swipes, small ones to choose from, and each of them large.
import { html, nothing } from 'lit-html'
import { icon } from './icon'
import { outOf, uiText } from './uiTexts'

/** Lists know photos too, and never show one large: the viewer comes along with the first strip. */
let viewer: Promise<typeof import('./photoViewer')> | undefined
const enlarge = (address: string, name: string) =>
  void viewer?.then(({ openPhotoViewer: showLarge }) => showLarge(address, name))

interface Photos {
  /** What is pictured, for someone who can't see it. */
  name: string
  /** The main picture first. Empty addresses are left out. */
  pictures: string[]
  /** Stands behind the pictures, like a film: a small picture to choose it by, and what shows in the strip. */
  more?: { picture: string; name: string; content: unknown }[]
}

/** Marks the small picture of the one that the person swiped to. */
const mark = (strip: HTMLElement) => {
  const at = Math.round(strip.scrollLeft / strip.clientWidth)
  const small = strip.parentElement?.querySelectorAll('.photos_small button') ?? []
  small.forEach((button, index) => {
    const film = strip.children[index]?.querySelector('iframe')
    film?.toggleAttribute('data-first', index === at)
    // Out of sight it would go on talking. Its copy loads when it is chosen again.
    if (film && index !== at && button.ariaCurrent === 'true') film.replaceWith(film.cloneNode())
    button.ariaCurrent = String(index === at)
  })
}

const goTo = (index: number) => (event: Event) => {
  const strip = (event.currentTarget as HTMLElement).closest('.photos')?.querySelector('.photos_strip') as HTMLElement
  strip.scrollTo({ left: index * strip.clientWidth })
}

export const photos = ({ name, pictures, more = [] }: Photos) => {
  viewer ??= import('./photoViewer')
  const shown = pictures.filter(address => address && address !== 'vide')
  const nameOf = (index: number) => (shown.length > 1 ? `${name}, ${outOf(index + 1, shown.length)}` : name)
  const small = [...shown.map((picture, index) => ({ picture, name: nameOf(index) })), ...more]
  return html`
    <div class="photos">
      <div class="photos_strip" @scroll=${({ currentTarget }: Event) => mark(currentTarget as HTMLElement)}>
        ${shown.map(
          (address, index) => html`
            <button type="button" class="photos_slide" aria-label="${uiText('enlarge')} : ${nameOf(index)}" @click=${() => enlarge(address, name)}>
              <img src=${address} alt=${nameOf(index)} loading=${index ? 'lazy' : 'eager'}>
              <span class="photos_enlarge">${icon('zoom', 20)}</span>
            </button>`,
        )}
        ${more.map(({ content }) => html`<div class="photos_slide" ?data-first=${!shown.length}>${content}</div>`)}
        ${small.length ? nothing : html`<div class="photos_slide none"><img src="img/webp/nofoto.webp" alt=""></div>`}
      </div>
      ${
        small.length > 1
          ? html`
            <div class="photos_small">
              ${small.map(
                ({ picture, name }, index) => html`
                  <button type="button" aria-label=${name} aria-current=${index === 0} @click=${goTo(index)}>
                    <img src=${picture} alt="" loading="lazy">
                  </button>`,
              )}
            </div>`
          : nothing
      }
    </div>`
}
