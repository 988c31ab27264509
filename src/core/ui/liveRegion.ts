// Makes screen readers read what changes on the screen. They only notice changes in a live region that already exists,
// so `index.html` contains the element `spoken`. Screens in a frame use the `spoken` element of the main window,
// because it remains when they close.
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

/** The text that screen readers have read in the last second. */
let lastReadText = ''
let forgetTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Remembers text for a second, so that it isn't announced again. Call this when the focus moves to an element, because
 * screen readers then read its text.
 */
export const rememberTextReadAloud = (text: string): void => {
  lastReadText = text
  clearTimeout(forgetTimer)
  forgetTimer = setTimeout(() => {
    lastReadText = ''
  }, 1000)
}

interface AnnounceOptions {
  /** Called right before the announcement. */
  isStillTrue?: () => boolean
  delayMs?: number
}

const maxAnnouncements = 4

const addToLiveRegion = (liveRegion: Element, text: string) => {
  const announcement = document.createElement('span')
  announcement.textContent = text
  liveRegion.append(announcement)
  if (liveRegion.childElementCount > maxAnnouncements) liveRegion.firstElementChild?.remove()
}

const announceNow = (text: string, options: AnnounceOptions) => {
  const page = window.parent.document
  const liveRegion = page.getElementById('spoken')
  const isOutdated = options.isStillTrue?.() === false
  const wasJustRead = lastReadText.includes(text)
  if (!liveRegion || isOutdated || wasJustRead) return
  // Screen readers ignore everything outside an open dialog, so wait until it closes, which also removes it.
  const openDialog = page.querySelector('dialog')
  if (openDialog) {
    openDialog.addEventListener('close', () => announce(text, options))
    return
  }
  rememberTextReadAloud(text)
  addToLiveRegion(liveRegion, text)
}

/** Makes screen readers read a text, unless they have just read it. */
export const announce = (text: string, options: AnnounceOptions = {}): void => {
  // Wait a moment before announcing texts such as "Loading…", because loading usually finishes sooner.
  const { delayMs = text.endsWith('…') ? 200 : 0 } = options
  const announceText = () => announceNow(text, options)
  if (delayMs) setTimeout(announceText, delayMs)
  // The current code may still redraw the screen and move the focus, which would interrupt the announcement. Unlike a
  // timer, a microtask also runs if the screen closes right afterwards.
  else queueMicrotask(announceText)
}

// ---- Texts that are announced when they appear or change ----

let isDrawingNewScreen = false

/**
 * Draws a new screen without making screen readers announce its content, because users read it at their own pace. Only
 * texts that are passed to `liveText` are still announced.
 */
export const drawWithoutAnnouncing = (draw: () => void): void => {
  isDrawingNewScreen = true
  draw()
  isDrawingNewScreen = false
}

/**
 * Called when the focus has moved to the heading of a new screen, or after two seconds if no heading has appeared.
 * Moving the focus would interrupt earlier announcements.
 */
export let allowAnnouncements: () => void
const announcementsAllowed = new Promise<void>(resolve => {
  allowAnnouncements = resolve
})

/** Texts that screen readers read together with a field needn't be announced. */
const isReadWithField = (element: Element, focusedBefore: Element | null): boolean => {
  const focused = document.activeElement
  // Screen readers only read a field with its hint or error when the focus moves there.
  if (!focused || focused === focusedBefore) return false
  const describesFocusedField = focused.getAttribute('aria-describedby') === element.id
  // If several fields have errors, the user corrects the focused one first. The other errors are read when the focus
  // moves to their fields.
  const isErrorForLater = focused.ariaInvalid === 'true' && element.matches('.field_error')
  return describesFocusedField || isErrorForLater
}

/** How long announcements wait while the user types, because screen readers also read the typed letters. */
const typingPauseMs = 1000

/** lit-html creates one object for each place in a template. */
class LiveText extends Directive {
  private currentText?: string

  render(text?: string) {
    return text
  }

  override update(part: AttributePart | ChildPart | ElementPart, [text]: [text?: string]) {
    const element = ('element' in part ? part.element : part.parentNode) as HTMLElement
    const mayAnnounce = Boolean(text) || !isDrawingNewScreen
    const focusedBefore = document.activeElement
    // Wait until lit-html has rendered the content of the element.
    queueMicrotask(async () => {
      // biome-ignore lint/performance/useDomNodeTextContent: `textContent` would join the last word of a line to the next
      const newText = text ?? element.innerText.trim()
      const hasChanged = newText !== this.currentText
      // Don't announce the hint of a new field, because screen readers read it with the field. If it were announced
      // now, it would seem to describe what the user has just tapped.
      const isHintOfNewField = this.currentText === undefined && element.matches('.field_hint')
      this.currentText = newText
      if (!mayAnnounce || !hasChanged || isHintOfNewField) return

      await announcementsAllowed
      if (isReadWithField(element, focusedBefore)) return
      const isTyping = !text && document.activeElement?.matches('input, textarea')
      announce(newText, {
        isStillTrue: () => this.currentText === newText && element.isConnected,
        delayMs: isTyping ? typingPauseMs : undefined,
      })
    })
    return text
  }
}

/**
 * Announces a text when it appears or changes. `${liveText('Done')}` can be the content or an attribute of an element.
 * `<p ${liveText()}>` announces the whole content of the element, but not what a new screen shows from the start.
 */
export const liveText = directive(LiveText)
