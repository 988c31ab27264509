// What happens is said to whoever can't see it, by a region that stands on every page: a browser reads only what changes
// in a region that was there before. The shell's own outlasts the screens inside it.
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

let justHeard = ''

/** What somebody was led to, or has been told, isn't said once more. */
export const markSaid = (text: string) => {
  justHeard = text
  setTimeout(() => {
    justHeard = ''
  }, 1000)
}

/**
 * Says a text behind those that were said before, also when the screen is about to leave. One that ends in "…" tells of a
 * wait, and nobody hears of a wait that is over at once. The styles take it away later: by then the screen may be gone.
 */
export const announce = (text: string, shows = () => true, after = text.endsWith('…') ? 200 : 0) => {
  const speak = () => {
    const page = window.parent.document
    const region = page.getElementById('spoken')
    if (!region || justHeard.includes(text) || !shows()) return
    // What lies over the app silences all below it.
    const above = page.querySelector('dialog')
    if (above) return above.addEventListener('close', () => announce(text, shows, after))
    markSaid(text)
    const said = document.createElement('span')
    said.textContent = text
    region.append(said)
    if (region.childElementCount > 4) region.firstElementChild?.remove()
  }
  // The timers of a screen that is leaving end with it.
  if (after) setTimeout(speak, after)
  else queueMicrotask(speak)
}

let opening = false

/** Draws what a screen opens with: that is no news, and read in its place. */
export const drawWithoutAnnouncing = (draw: () => void) => {
  opening = true
  draw()
  opening = false
}

/** To be called once somebody is led to the heading of a new screen. It would cut off what is said before. */
export let startSpeaking = () => {}
const begun = new Promise<void>(resolve => {
  startSpeaking = resolve
})

class LiveText extends Directive {
  private text?: string

  render(text?: string) {
    return text
  }

  override update(part: AttributePart | ChildPart | ElementPart, [text]: [text?: string]) {
    const element = ('element' in part ? part.element : part.parentNode) as HTMLElement
    const isNews = text || !opening
    const { activeElement: focused } = document
    // The element gets its words only now.
    queueMicrotask(async () => {
      // biome-ignore lint/performance/useDomNodeTextContent: its lines are words apart
      const words = text ?? element.innerText.trim()
      const isNew = words !== this.text
      // A hint that comes with its field is read there. Said alone, it would seem to be about what was tapped.
      const comesWithField = this.text === undefined && element.matches('.field_hint')
      this.text = words
      if (!isNew || !isNews || comesWithField) return
      await begun
      const field = document.activeElement
      // Whoever has been led to a field has heard what is said of it, and comes to the other mistakes later.
      const isRead = field?.getAttribute('aria-describedby') === element.id
      const isLater = field?.ariaInvalid && element.matches('.field_error')
      if (field !== focused && (isRead || isLater)) return
      // What comes while somebody types is said when they pause.
      const after = text || !field?.matches('input, textarea') ? undefined : 1000
      announce(words, () => this.text === words && element.isConnected, after)
    })
    return text
  }
}

/**
 * A text, or the name of a picture, that is said when it appears. An element that has this says its words when they appear
 * or change, unless the screen opens with them.
 */
export const liveText = directive(LiveText)
