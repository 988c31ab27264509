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

/** Each icon has two versions, such as `on` and `on2`: one is white, and the other has the colour of the text. */
export type StateIconKind = keyof typeof pictures | `${keyof typeof pictures}2` | typeof noStateIcon

/** For coloured buttons and switches. */
const whiteKinds: readonly StateIconKind[] = ['ajax', 'on2', 'off2', 'erorr2']

export const iconForRequestState = (state: StateIconKind): TemplateResult | typeof nothing => {
  if (state === noStateIcon) return nothing
  const name = state.replace('2', '') as keyof typeof pictures
  const classes = `state_icon ${whiteKinds.includes(state) ? 'white' : ''}`
  return html`<span class=${classes} role="img" aria-label=${liveText(uiText(labels[name]))}>${pictures[name]}</span>`
}

/** For users who prefer reduced motion, the style sheet shows the text instead of the spinner. */
export const spinner = (): TemplateResult =>
  html`<span class="ring large"></span><span class="ring_words">${liveText(uiText('busy'))}</span>`

export const showRequestStateIcon = (slot: Element, kind: StateIconKind): void => {
  const content = document.createDocumentFragment()
  if (kind !== noStateIcon) render(iconForRequestState(kind), content)
  slot.replaceChildren(content)
}

const isStateIconKind = (kind: string): kind is StateIconKind =>
  kind === noStateIcon || Object.hasOwn(pictures, kind.replace(/2$/, ''))

export const showStateIconById = (elementId: string, kind: string): void => {
  const slot = document.getElementById(elementId)
  if (slot && isStateIconKind(kind)) showRequestStateIcon(slot, kind)
}

// Exported under the name that the platform's documentation uses.
export { showStateIconById as function_StateForm }
