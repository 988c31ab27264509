import { html, type TemplateResult } from 'lit-html'
import './startup.css'
import type { IconName } from '../core/ui'
import { icon } from '../core/ui'

/** Returns the icon, title and text at the top of an installation screen. */
export const installStepHeader = (iconName: IconName, title: unknown, text?: unknown): TemplateResult => html`
  <header class="step_head">
    <span class="step_icon tone_teal">${icon(iconName, 28)}</span>
    <h1>${title}</h1>
    ${text && html`<p>${text}</p>`}
  </header>`
