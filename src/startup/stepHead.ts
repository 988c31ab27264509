import { html } from 'lit-html'
import './startup.css'
import type { IconName } from '../core/ui'
import { icon } from '../core/ui'

/** What a step of the installation is about. */
export const stepHead = (picture: IconName, title: unknown, text?: unknown) => html`
  <header class="step_head">
    <span class="step_icon tone_teal">${icon(picture, 28)}</span>
    <h1>${title}</h1>
    ${text && html`<p>${text}</p>`}
  </header>`
