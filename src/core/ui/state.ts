// The small icon that tells how a request of a control goes.
import { html, nothing, render } from 'lit-html'
import { icon } from './icon'
import { liveText } from './liveRegion'
import { uiText } from './uiTexts'

const pictures = {
  ajax: html`<span class="ring"></span>`,
  on: icon('check-circle', 24),
  off: icon('ban', 24),
  erorr: icon('exclamation', 24),
}
const meanings = { ajax: 'busy', on: 'done', off: 'refused', erorr: 'error' } as const

/** The kind that shows no icon. */
export const noStateIcon = 'vide'

/** A kind that ends in "2" is white, for coloured buttons; only the ring is white without it. */
export type StateKind = keyof typeof pictures | `${keyof typeof pictures}2` | typeof noStateIcon

export const requestStateIcon = (kind: StateKind) => {
  if (kind === noStateIcon) return nothing
  const picture = kind.replace('2', '') as keyof typeof pictures
  const white = (picture === 'ajax') === (kind === picture)
  const classes = `state_icon ${white ? 'white' : ''}`
  return html`<span class=${classes} role="img" aria-label=${liveText(uiText(meanings[picture]))}>${pictures[picture]}</span>`
}

/** Turns until something has come. Where nothing may move, there are words. */
export const spinner = () =>
  html`<span class="ring large"></span><span class="ring_words">${liveText(uiText('busy'))}</span>`

export const showStateIcon = (slot: Element, kind: StateKind) => {
  const drawn = document.createDocumentFragment()
  if (kind !== noStateIcon) render(requestStateIcon(kind), drawn)
  slot.replaceChildren(drawn)
}

const known = (kind: string): kind is StateKind =>
  kind === noStateIcon || Object.hasOwn(pictures, kind.replace(/2$/, ''))

/** Puts the icon into the element, or empties it for `noStateIcon`; another kind changes nothing. */
export const function_StateForm = (elementId: string, kind: string) => {
  const slot = document.getElementById(elementId)
  if (slot && known(kind)) showStateIcon(slot, kind)
}
