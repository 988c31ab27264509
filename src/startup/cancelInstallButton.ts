import type { TemplateResult } from 'lit-html'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { button } from '../core/ui'

/** Restarts the installation, for example if the user has selected the wrong country. */
export const cancelInstallButton = (): TemplateResult =>
  button(Lang_txt_G[txtG.cancel], () => restartInstallation(1000), { id: 'btn_anullinstalation', kind: 'quiet' })
