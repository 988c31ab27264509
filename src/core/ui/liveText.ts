// Announces a text to screen reader users when it appears or changes:
//
//   <p>${liveText('Done')}</p>   displays and announces this text, which can also be an attribute
//   <p ${liveText()}>…</p>       announces the whole content of the element, but not what a new screen shows from the start
//
// The hint or error of a field isn't announced if screen readers read it with the field.
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'
import { announce } from './liveRegion'

let isDrawingNewScreen = false

/** Draws a new screen without announcing all of its content, because screen reader users read it at their own pace. */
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

/** Whether screen readers read this hint or error anyway, because the focus moves to its field now or later. */
const isReadWithField = (element: Element, focusedBefore: Element | null) => {
  const focused = document.activeElement
  if (!focused || focused === focusedBefore) return false
  const describesFocusedField = focused.getAttribute('aria-describedby') === element.id
  // If several fields have errors, the user corrects the focused one first.
  const isErrorOfLaterField = focused.getAttribute('aria-invalid') === 'true' && element.matches('.field_error')
  return describesFocusedField || isErrorOfLaterField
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
    const isNewScreen = isDrawingNewScreen
    const focusedBefore = document.activeElement
    // Wait until lit-html has rendered the content of the element.
    queueMicrotask(async () => {
      const previousText = this.currentText
      // biome-ignore lint/performance/useDomNodeTextContent: `textContent` would join the last word of a line to the next
      const newText = text ?? element.innerText.trim()
      this.currentText = newText
      if (newText === previousText) return
      if (isNewScreen && !text) return
      // Screen readers read the hint of a new field with the field. If it were announced now, it would seem to describe
      // what the user has just tapped.
      if (previousText === undefined && element.matches('.field_hint')) return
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

export const liveText = directive(LiveText)
