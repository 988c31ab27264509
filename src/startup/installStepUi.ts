// What the installation screens have in common.
import { html, type TemplateResult } from 'lit-html'
import './startup.css'
import { restartInstallation } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { button, type IconName, icon } from '../core/ui'

export const installStepHeader = (iconName: IconName, title: unknown, text?: unknown): TemplateResult => html`
  <header class="step_head">
    <span class="step_icon tone_teal">${icon(iconName, 28)}</span>
    <h1>${title}</h1>
    ${text && html`<p>${text}</p>`}
  </header>`

/** Restarts the installation, for example if the user has selected the wrong country. */
export const cancelInstallButton = (): TemplateResult =>
  button(Lang_txt_G[txtG.cancel], () => restartInstallation(1000), { id: 'btn_anullinstalation', kind: 'quiet' })
