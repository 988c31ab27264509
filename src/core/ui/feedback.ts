// Tells the user what is going on: notices, messages for screens that are loading or empty, and the states of requests.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { outcomes } from '../wire/codec'
import { type ImageUrl, icon } from './icon'
import { liveText } from './screenReaders'
import { uiText } from './texts/uiTexts'

// ---- Notices, and screens without content ----

const noticeIcons = { teal: 'info', red: 'error', orange: 'alert', green: 'check-circle' } as const

interface NoticeOptions {
  title?: unknown
  id?: string
}

export const notice = (
  text: unknown,
  tone: keyof typeof noticeIcons = 'teal',
  { title, id }: NoticeOptions = {},
): TemplateResult => {
  // For an alert, screen readers interrupt what they are reading. They finish it before they read other notices.
  const isAlert = tone === 'red'
  return html`
    <div id=${id ?? nothing} class="notice tone_${tone}" role=${isAlert ? 'alert' : nothing}
      ${isAlert ? nothing : liveText()}>
      ${icon(noticeIcons[tone])}
      <div>${title && html`<strong>${title}</strong> `}<p>${text}</p></div>
    </div>`
}

/** `text` explains why the screen is empty. */
export const emptyState = (text: unknown, picture: ImageUrl = 'img/webp/Nothing_360-380.png'): TemplateResult => html`
  <div class="no_content">
    <img src=${picture} alt="" width="180" height="180">
    <p>${text}</p>
  </div>`

export const spinner = (): TemplateResult =>
  html`<span class="ring large" role="img" aria-label=${liveText(uiText('busy'))}></span>`

export const loadingMessage = (): TemplateResult => html`<div class="no_content">${spinner()}</div>`

// ---- The state of a request ----

const stateIcons = {
  busy: html`<span class="ring"></span>`,
  [outcomes.done]: icon('check-circle', 24),
  [outcomes.refused]: icon('ban', 24),
  error: icon('exclamation', 24),
}
const stateLabels = { busy: 'busy', [outcomes.done]: 'done', [outcomes.refused]: 'refused', error: 'error' } as const

export const noStateIcon = outcomes.nothingToDo

export type StateIconKind = keyof typeof stateIcons | typeof noStateIcon

export const iconForRequestState = (kind: StateIconKind): TemplateResult | typeof nothing => {
  if (kind === noStateIcon) return nothing
  return html`<span class="state_icon" role="img" aria-label=${liveText(uiText(stateLabels[kind]))}>${stateIcons[kind]}</span>`
}

/** Replaces the content of `slot`. */
export const showRequestStateIcon = (slot: Element, kind: StateIconKind): void => {
  const content = document.createDocumentFragment()
  render(iconForRequestState(kind), content)
  slot.replaceChildren(content)
}
