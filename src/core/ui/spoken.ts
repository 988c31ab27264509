// What happens is said to whoever can't see it, by a region that stands on every page: a browser reads only what changes
// in a region that was there before. The shell's own outlasts the screens inside it.
import { type AttributePart, type ChildPart, Directive, directive } from 'lit-html/directive.js'

/**
 * Says a text, also when the screen is about to leave. One that ends in "…" tells of a wait, and nobody hears of a wait
 * that is over at once. The styles take it away later: by then the screen may be gone.
 */
export const say = (text: string, shows = () => true) => {
  setTimeout(
    () => {
      const region = window.parent.document.getElementById('spoken')
      if (!region || !shows()) return
      const said = document.createElement('span')
      said.textContent = text
      region.replaceChildren(said)
    },
    text.endsWith('…') ? 200 : 0,
  )
}

class Spoken extends Directive {
  private text = ''

  render(text: string) {
    return text
  }

  override update(part: ChildPart | AttributePart, [text]: [string]) {
    if (text !== this.text) {
      const shows = () => this.text === text && ('element' in part ? part.element : part.parentNode).isConnected
      say(text, shows)
    }
    this.text = text
    return text
  }
}

/** A text, or the name of a picture, that is said when it appears. */
export const spoken = directive(Spoken)
