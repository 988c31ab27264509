import type { TemplateResult } from 'lit-html'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { mainWindow } from './shell'
import { emptyState } from './ui'

export const missingRightsMessage = (continueButton?: TemplateResult): TemplateResult => {
  // If a notification opened this screen, the content may belong to another account of the user, so offer to switch.
  mainWindow().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, continueButton)
}
