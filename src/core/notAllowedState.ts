import type { TemplateResult } from 'lit-html'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { shell } from './shell'
import { emptyState } from './ui'

/** Replaces content that the user has no right to see, with a button to continue if there is one. */
export const notAllowedState = (continueButton?: TemplateResult) => {
  shell().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, continueButton)
}
