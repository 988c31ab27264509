// The small icons that show the state of a request: in progress, done, refused or failed.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { outcomes } from '../wire/codec'
import { icon } from './icon'
import { liveText } from './screenReaders'
import { uiText } from './uiTexts'

const pictures = {
  busy: html`<span class="ring"></span>`,
  [outcomes.done]: icon('check-circle', 24),
  [outcomes.refused]: icon('ban', 24),
  error: icon('exclamation', 24),
}
const labels = { busy: 'busy', [outcomes.done]: 'done', [outcomes.refused]: 'refused', error: 'error' } as const

export const noStateIcon = outcomes.nothingToDo

export type StateIconKind = keyof typeof pictures | typeof noStateIcon

export interface StateIconOptions {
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

const kindsByDocumentedName = new Map<string, StateIconKind>([
  ['ajax', 'busy'],
  ['on', outcomes.done],
  ['off', outcomes.refused],
  ['erorr', 'error'],
  ['vide', noStateIcon],
])

/** `name` is the icon's name in the platform's documentation, for example "on", or "on2" for the white version. */
export const showStateIconById = (elementId: string, name: string): void => {
  const slot = document.getElementById(elementId)
  const kind = kindsByDocumentedName.get(name.replace(/2$/, ''))
  // The spinner is the exception: "ajax" is white, and "ajax2" has the colour of the text.
  const isWhite = ['ajax', 'on2', 'off2', 'erorr2'].includes(name)
  if (slot && kind) showRequestStateIcon(slot, kind, { isWhite })
}

// Exported under the name that the platform's documentation uses.
export { showStateIconById as function_StateForm }
