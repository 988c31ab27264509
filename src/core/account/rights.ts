// Checks what the user may see and do in the current account.
import type { TemplateResult } from 'lit-html'
import { Lang_txt } from '../langjs'
import * as txt from '../langjs/txt'
import { mainWindow } from '../shell'
import { persistent } from '../storage/stores'
import { emptyState } from '../ui'
import { isLaboratory, isPractice } from '../wire/professions'
import { isRightGranted, laboratoryLayout, practiceLayout, type RightName, readRights } from '../wire/rightsLayouts'
import { currentAccount } from './currentAccount'

const laboratoryPermissions = () => readRights(laboratoryLayout, persistent.permissions)
const practicePermissions = () => readRights(practiceLayout, persistent.permissions)

/** `SupervisorsPermissions_OP` contains the user's role. Only laboratories and practices have such rights. */
export const currentUserRights = (): Partial<Record<RightName | 'SupervisorsPermissions_OP', string>> => {
  const { kind } = currentAccount()
  if (isLaboratory(kind)) return laboratoryPermissions()
  if (isPractice(kind)) return practicePermissions()
  return {}
}

export const hasAnyRight = (rights: ReturnType<typeof currentUserRights>, ...names: RightName[]): boolean =>
  rights.SupervisorsPermissions_OP === 'admin' || names.some(name => isRightGranted(rights[name]))

/** Returns false if the user's rights are unknown. */
export const hasNoneOfRights = (rights: ReturnType<typeof currentUserRights>, ...names: RightName[]): boolean =>
  rights.SupervisorsPermissions_OP === 'supervisors' && !hasAnyRight(rights, ...names)

/** If a notification opened this screen, also offers to switch accounts. */
export const missingRightsMessageWithAccountOffer = (continueButton?: TemplateResult): TemplateResult => {
  // The content may belong to another account of the user.
  mainWindow().offerOtherAccount?.()
  return emptyState(Lang_txt[txt.missingRights], undefined, continueButton)
}

// Exported under the names that the platform's documentation uses.
export {
  laboratoryPermissions as Function_localStorageSupervisorsPermissions_lab,
  practicePermissions as Function_localStorageSupervisorsPermissions_dentiste,
}
