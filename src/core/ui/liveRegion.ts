// Makes screen readers read what changes on the screen. They only notice changes in a live region that was there
// before, so every page has an element `spoken`. Screens inside the shell use the shell's, which stays when they close.
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

/** The text that screen readers have read in the last second. */
let lastReadText = ''

/** Call this when the focus moves to a text. Screen readers then read the text, so it isn't announced a second time. */
export const preventRepeatedAnnouncement = (text: string): void => {
  lastReadText = text
  setTimeout(() => {
    lastReadText = ''
  }, 1000)
}

interface AnnounceOptions {
  /** Checked right before the announcement, because the text may be out of date by then. */
  isStillTrue?: () => boolean
  delayMs?: number
}

const maxAnnouncements = 4

/**
 * Returns how long a text waits before it is announced. Texts such as "Loading…" wait a moment, because most loading is
 * over by then.
 */
const defaultDelayMs = (text: string) => (text.endsWith('…') ? 200 : 0)

/** Adds a text to the live region, so that screen readers read it. Removes the oldest text if there are too many. */
const addToLiveRegion = (liveRegion: Element, text: string) => {
  const announcement = document.createElement('span')
  announcement.textContent = text
  liveRegion.append(announcement)
  if (liveRegion.childElementCount > maxAnnouncements) liveRegion.firstElementChild?.remove()
}

/**
 * Makes screen readers read a text, unless they have just read the same text. While a dialog is open, the text waits
 * until the dialog closes.
 */
export const announce = (text: string, options: AnnounceOptions = {}): void => {
  const { isStillTrue = () => true, delayMs = defaultDelayMs(text) } = options
  const announceNow = () => {
    const page = window.parent.document
    const liveRegion = page.getElementById('spoken')
    const wasJustRead = lastReadText.includes(text)
    if (!liveRegion || wasJustRead || !isStillTrue()) return
    const dialog = page.querySelector('dialog')
    if (dialog) {
      // Screen readers ignore everything outside an open dialog.
      dialog.addEventListener('close', () => announce(text, options))
      return
    }
    preventRepeatedAnnouncement(text)
    addToLiveRegion(liveRegion, text)
  }
  // A timer ends when the screen closes. A microtask runs right after the current code, so a text without a delay is
  // read even if the screen closes now.
  if (delayMs) setTimeout(announceNow, delayMs)
  else queueMicrotask(announceNow)
}

// ---- Texts that are announced when they appear or change ----

let isDrawingNewScreen = false

/** Draws a new screen. Users read its texts themselves, so they aren't announced. */
export const drawWithoutAnnouncing = (draw: () => void): void => {
  isDrawingNewScreen = true
  draw()
  isDrawingNewScreen = false
}

let resolveHeadingRead = () => {}
const headingRead = new Promise<void>(resolve => {
  resolveHeadingRead = resolve
})

/**
 * Lets announcements begin. Called when the focus has moved to the heading of a new screen, because that would
 * interrupt earlier announcements.
 */
export const allowScreenReaderAnnouncements = (): void => resolveHeadingRead()

/**
 * Whether a new hint or error needs no announcement, because the focus has just moved to a field. For example, a form
 * with several errors moves the focus to its first invalid field.
 */
const canSkipAnnouncement = (note: Element, focusedBefore: Element | null) => {
  const focusedField = document.activeElement
  const hasFocusMoved = focusedField !== focusedBefore
  if (!focusedField || !hasFocusMoved) return false
  // Screen readers read a field together with its hint or error.
  const belongsToFocusedField = focusedField.getAttribute('aria-describedby') === note.id
  if (belongsToFocusedField) return true
  // If the focused field is invalid, too, the user corrects it first. The errors of the other fields are read when the
  // user gets there. In a valid field, `ariaInvalid` is null.
  return focusedField.ariaInvalid && note.matches('.field_error')
}

/** While the user types, announcements are delayed by this time, because screen readers also read the typed letters. */
const typingPauseMs = 1000

/** The directive `liveText`, which is described below. lit-html creates one object for each place in a template. */
class LiveText extends Directive {
  private currentText?: string

  render(text?: string) {
    return text
  }

  /** Called by lit-html at each render. Announces the text if it is new. */
  override update(part: AttributePart | ChildPart | ElementPart, [text]: [text?: string]) {
    const element = ('element' in part ? part.element : part.parentNode) as HTMLElement
    // When a new screen opens, users read the content of its elements themselves. Only announce texts that were passed.
    const mayAnnounce = Boolean(text) || !isDrawingNewScreen
    const focusedBefore = document.activeElement
    // Wait until lit-html has rendered the content of the element.
    queueMicrotask(async () => {
      // biome-ignore lint/performance/useDomNodeTextContent: `textContent` would join the last word of a line to the next
      const newText = text ?? element.innerText.trim()
      const isNewAnnouncement = this.updateText(newText, element)
      if (!mayAnnounce || !isNewAnnouncement) return

      await headingRead
      if (canSkipAnnouncement(element, focusedBefore)) return
      const isTyping = !text && document.activeElement?.matches('input, textarea')
      announce(newText, {
        isStillTrue: () => this.currentText === newText && element.isConnected,
        delayMs: isTyping ? typingPauseMs : undefined,
      })
    })
    return text
  }

  /**
   * Stores the current text. Returns false if it hasn't changed, or if it is the hint of a field that has just
   * appeared.
   */
  private updateText(newText: string, element: Element) {
    const hasChanged = newText !== this.currentText
    // Screen readers read a field's hint with the field. Alone, the hint would seem to describe what the user has
    // tapped.
    const isHintOfNewField = this.currentText === undefined && element.matches('.field_hint')
    this.currentText = newText
    return hasChanged && !isHintOfNewField
  }
}

/**
 * Announces a text when it appears or changes: `${liveText('Done')}` as the content or an attribute of an element. As
 * `<p ${liveText()}>`, it announces the whole content of the element, unless a new screen opens with it.
 */
export const liveText = directive(LiveText)
