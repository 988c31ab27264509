import type { TemplateResult } from 'lit-html'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { mainWindow } from './shell'
import { emptyState } from './ui'

/** Returns a message for users who lack the right to see the content. It can end with a button. */
export const missingRightsMessage = (continueButton?: TemplateResult): TemplateResult => {
  // After a tap on a notification, the content may belong to another of the user's accounts. The shell then offers to
  // switch.
  mainWindow().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, continueButton)
}
