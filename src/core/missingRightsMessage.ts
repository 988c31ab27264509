import type { TemplateResult } from 'lit-html'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { mainWindow } from './shell'
import { emptyState } from './ui'

/** Returns a text that replaces content that the user has no right to see. A button can follow it. */
export const missingRightsMessage = (continueButton?: TemplateResult): TemplateResult => {
  // After a tap on a notification, the content may belong to another account of the user. The shell offers to switch.
  mainWindow().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, continueButton)
}
