import { html, type TemplateResult } from 'lit-html'
import './startup.css'
import { type IconName, icon } from '../core/ui'

export const installStepHeader = (iconName: IconName, title: unknown, text?: unknown): TemplateResult => html`
  <header class="step_head">
    <span class="step_icon tone_teal">${icon(iconName, 28)}</span>
    <h1>${title}</h1>
    ${text && html`<p>${text}</p>`}
  </header>`
