// What screen readers read when something changes on the screen:
//
//   <p>${liveText('Done')}</p>   displays and announces this text, which can also be an attribute
//   <p ${liveText()}>…</p>       announces the whole content of the element, but not what a new screen shows from the start
//   announce('Done')             announces a text that isn't displayed
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

/** Short enough for messages that are displayed for half a second before the screen closes. */
const announcementDelayMs = 200

/**
 * Waits a moment, because moving the focus would interrupt the announcement, and because texts such as "Loading…" often
 * disappear at once. `isStillTrue` says whether the text still counts then.
 */
export const announce = (text: string, isStillTrue = () => true): void => {
  setTimeout(() => {
    // Screen readers only notice changes in a live region that already exists. The one of the main window remains when the
    // screen in its frame closes.
    const liveRegion = window.parent.document.getElementById('spoken')
    if (!liveRegion || !isStillTrue()) return
    const announcement = document.createElement('span')
    announcement.textContent = text
    liveRegion.append(announcement)
    if (liveRegion.childElementCount > 4) liveRegion.firstElementChild?.remove()
  }, announcementDelayMs)
}

let isDrawingNewScreen = false

/** Draws a new screen without announcing all of its content, because screen reader users read it at their own pace. */
export const drawWithoutAnnouncing = (draw: () => void): void => {
  isDrawingNewScreen = true
  draw()
  isDrawingNewScreen = false
}

/** lit-html creates one object for each place in a template. */
class LiveText extends Directive {
  private currentText?: string

  render(text?: string) {
    return text
  }

  override update(part: AttributePart | ChildPart | ElementPart, [text]: [text?: string]) {
    const element = ('element' in part ? part.element : part.parentNode) as HTMLElement
    const isAnnounced = text !== undefined || !isDrawingNewScreen
    // Wait until lit-html has rendered the content of the element.
    queueMicrotask(() => {
      // biome-ignore lint/performance/useDomNodeTextContent: `textContent` would join the last word of a line to the next
      const newText = text ?? element.innerText.trim()
      if (newText === this.currentText) return
      this.currentText = newText
      if (newText && isAnnounced) announce(newText, () => this.currentText === newText && element.isConnected)
    })
    return text
  }
}

export const liveText = directive(LiveText)
