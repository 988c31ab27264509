// What screen readers read when something changes on the screen:
//
//   <p>${liveText('Done')}</p>   displays and announces this text, which can also be an attribute
//   <p ${liveText()}>…</p>       announces the whole content of the element, but not what a new screen shows from the start
//   announce('Done')             announces a text that isn't displayed
import { type AttributePart, type ChildPart, Directive, directive, type ElementPart } from 'lit-html/directive.js'

// ---- Announcing a text ----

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
  /** Called right before the announcement, which is dropped if this returns false. */
  isStillTrue?: () => boolean
  delayMs?: number
}

const maxAnnouncements = 4

/**
 * Screen readers only notice changes in a live region that already exists, so `index.html` contains the element `spoken`.
 * Screens in a frame use the `spoken` element of the main window, because it remains when they close.
 */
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

// ---- Announcing what appears or changes on the screen ----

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

/** Whether screen readers read this hint or error anyway, because the focus has just moved to its field. */
const isReadWithField = (element: Element, focusedBefore: Element | null) => {
  const focused = document.activeElement
  return focused !== focusedBefore && focused?.getAttribute('aria-describedby') === element.id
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

// ---- The language of each text ----

const markForeignTexts = () => {
  const appLanguage = document.documentElement.lang
  // In the Arabic app, texts in Latin script count as French.
  const languageOfLatinTexts = appLanguage === 'ar' ? 'fr' : appLanguage
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const element = parentElement as HTMLElement
    // Screen readers needn't change the voice for numbers, units or single letters.
    const hasWord = /\p{L}{3}/u.test(data)
    if (!hasWord) continue
    const isArabic = /[ء-ي]/.test(data)
    const isMarkedAsArabic = element.closest<HTMLElement>('[lang]')?.lang === 'ar'
    // Only change elements whose language doesn't match the script of their text.
    if (isArabic !== isMarkedAsArabic) element.lang = isArabic ? 'ar' : languageOfLatinTexts
  }
}

/**
 * Marks the language of each text, so that screen readers read it with the right voice. The app's language isn't enough,
 * because users can write in Arabic or Latin script in any language of the app.
 */
export const keepLangAttributesUpdated = (): void => {
  // Wait until the browser is idle, so that the screen appears first. Safari has no `requestIdleCallback`.
  const markWhenIdle = () =>
    (window.requestIdleCallback ?? setTimeout)(() => {
      markForeignTexts()
      // Marking an element also changes the language of the elements inside it, which may come before its own text.
      markForeignTexts()
    })
  new MutationObserver(markWhenIdle).observe(document.body, { subtree: true, childList: true, characterData: true })
}
