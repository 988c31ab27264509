// The screen on this page, and how it is drawn.
import { html, nothing, render } from 'lit-html'
import { type LogSection, logSection } from './console'
import type { ScreenDefinition } from './screen'
import { session } from './storage/stores'
import { drawKeepingFocus } from './ui/focus'
import type { ScreenName } from './wire/screenNames'

interface CurrentScreen extends ScreenDefinition {
  name: ScreenName
  section: LogSection
  /** Whether the screen was reloaded, or opens together with the shell, which had stored it as its current one. */
  isReopened: boolean
}

export let currentScreen: CurrentScreen = {
  name: 'index',
  window: 'whole',
  section: logSection.general,
  isReopened: false,
  view: () => nothing,
}

/** Called when the page starts, because the back key and requests, for example, depend on the screen. */
export const setCurrentScreen = (name: ScreenName, definition: ScreenDefinition): void => {
  const { section = logSection.general } = definition
  currentScreen = { ...definition, name, section, isReopened: session.contentScreen === name }
}

// ---- Drawing it ----

/** What stands above the screen's own content. Undefined until the screen may open. */
let contentAbove: unknown

export const drawScreen = (newContentAbove: unknown): void => {
  contentAbove = newContentAbove
  redrawScreen()
}

/** Call this after each change of the screen's state. */
export const redrawScreen = (): void => {
  if (contentAbove === undefined) return
  const page = document.getElementById('AllPage') as HTMLElement
  drawKeepingFocus(page, () => render(html`${contentAbove}${currentScreen.view()}`, page))
}

/** Replaces the view, for example with a message that the user isn't allowed to see the screen. */
export const replaceScreenContent = (content: unknown): void => {
  currentScreen.view = () => content
  redrawScreen()
}
