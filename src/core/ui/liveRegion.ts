// Makes screen readers read what changes on the screen. They only notice changes in a live region that was there
// before, so every page has an element `spoken`. Screens inside the shell use the shell's, which stays when they close.
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

/** The text that screen readers have read in the last second. */
let lastReadText = ''

/** Call this when the focus moves to a text. Screen readers then read the text, so it isn't announced a second time. */
export const markAsAnnounced = (text: string) => {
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

/** By default, texts that end in "…" wait a moment, because most loading is over by then. */
const defaultDelayMs = (text: string) => (text.endsWith('…') ? 200 : 0)

/**
 * Makes screen readers read a text, even if the current screen closes. Does nothing if they have just read the same
 * text. If a dialog is open, waits until it closes.
 */
export const announce = (text: string, options: AnnounceOptions = {}) => {
  const { isStillTrue = () => true, delayMs = defaultDelayMs(text) } = options
  const announceNow = () => {
    const page = window.parent.document
    const liveRegion = page.getElementById('spoken')
    const wasJustRead = lastReadText.includes(text)
    if (!liveRegion || wasJustRead || !isStillTrue()) return
    // Screen readers ignore everything outside an open dialog, so try again later.
    const dialog = page.querySelector('dialog')
    if (dialog) return dialog.addEventListener('close', () => announce(text, options))
    markAsAnnounced(text)
    const announcement = document.createElement('span')
    announcement.textContent = text
    liveRegion.append(announcement)
    if (liveRegion.childElementCount > maxAnnouncements) liveRegion.firstElementChild?.remove()
  }
  // Without a delay, don't use a timer: it would never run if the screen closes.
  if (delayMs) setTimeout(announceNow, delayMs)
  else queueMicrotask(announceNow)
}

// ---- Texts that are announced when they appear or change ----

let isDrawingNewScreen = false

/** Draws a new screen. Users read its texts themselves, so they aren't announced. */
export const drawWithoutAnnouncing = (draw: () => void) => {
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
export const startAnnouncing = () => resolveHeadingRead()

/**
 * True if a hint or error needn't be announced, because the user has just moved the focus to a field. Screen readers
 * read the hint or error of that field together with it. The errors of other fields can wait until the user gets there.
 */
const isReadWithFields = (element: Element, focusedBefore: Element | null) => {
  const focused = document.activeElement
  const hasMovedFocus = focused !== focusedBefore
  if (!focused || !hasMovedFocus) return false
  const isOwnNote = focused.getAttribute('aria-describedby') === element.id
  const isErrorOfOtherField = focused.ariaInvalid && element.matches('.field_error')
  return isOwnNote || isErrorOfOtherField
}

/** While the user types, announcements are delayed by this time, because screen readers also read the typed letters. */
const typingPauseMs = 1000

/** The directive `liveText`, which is described below. lit-html creates one object for each place in a template. */
class LiveText extends Directive {
  private currentText?: string

  render(text?: string) {
    return text
  }

  /** Called by lit-html at each render. */
  override update(part: AttributePart | ChildPart | ElementPart, [text]: [text?: string]) {
    const element = ('element' in part ? part.element : part.parentNode) as HTMLElement
    // Users read the content of a new screen themselves.
    const mayAnnounce = Boolean(text) || !isDrawingNewScreen
    const focusedBefore = document.activeElement
    // Wait until lit-html has rendered the content of the element.
    queueMicrotask(async () => {
      // biome-ignore lint/performance/useDomNodeTextContent: `textContent` would join the last word of a line to the next
      const newText = text ?? element.innerText.trim()
      const isNewAnnouncement = this.updateText(newText, element)
      if (!mayAnnounce || !isNewAnnouncement) return

      await headingRead
      if (isReadWithFields(element, focusedBefore)) return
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
