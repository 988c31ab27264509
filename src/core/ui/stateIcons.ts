// The small icons that show the state of a request: in progress, done, refused or failed.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import { liveText } from './liveRegion'
import { uiText } from './uiTexts'

const pictures = {
  ajax: html`<span class="ring"></span>`,
  on: icon('check-circle', 24),
  off: icon('ban', 24),
  erorr: icon('exclamation', 24),
}
const labels = { ajax: 'busy', on: 'done', off: 'refused', erorr: 'error' } as const

/** The name of the state that has no icon. */
export const noStateIcon = 'vide'

export type StateIconKind = keyof typeof pictures | typeof noStateIcon

interface StateIconOptions {
  /** For coloured buttons and switches. By default, the icon has the colour of the text. */
  isWhite?: boolean
}

export const iconForRequestState = (
  kind: StateIconKind,
  { isWhite = false }: StateIconOptions = {},
): TemplateResult | typeof nothing => {
  if (kind === noStateIcon) return nothing
  const classes = `state_icon ${isWhite ? 'white' : ''}`
  return html`<span class=${classes} role="img" aria-label=${liveText(uiText(labels[kind]))}>${pictures[kind]}</span>`
}

/** For users who prefer reduced motion, the style sheet shows the text instead of the spinner. */
export const spinner = (): TemplateResult =>
  html`<span class="ring large"></span><span class="ring_words">${liveText(uiText('busy'))}</span>`

export const showRequestStateIcon = (slot: Element, kind: StateIconKind, options?: StateIconOptions): void => {
  const content = document.createDocumentFragment()
  if (kind !== noStateIcon) render(iconForRequestState(kind, options), content)
  slot.replaceChildren(content)
}

const isStateIconKind = (kind: string): kind is StateIconKind => kind === noStateIcon || Object.hasOwn(pictures, kind)

/** `name` is the icon's name in the platform's documentation, where each icon has a white version, such as "on2". */
export const showStateIconById = (elementId: string, name: string): void => {
  const slot = document.getElementById(elementId)
  const kind = name.replace(/2$/, '')
  const isWhite = ['ajax', 'on2', 'off2', 'erorr2'].includes(name)
  if (slot && isStateIconKind(kind)) showRequestStateIcon(slot, kind, { isWhite })
}

// Exported under the name that the platform's documentation uses.
export { showStateIconById as function_StateForm }
