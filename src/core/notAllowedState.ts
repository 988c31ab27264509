import type { TemplateResult } from 'lit-html'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { shell } from './shell'
import { emptyState } from './ui'

/** Stands in place of what the person may not see in this account. */
export const notAllowedState = (way?: TemplateResult) => {
  shell().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, way)
}
