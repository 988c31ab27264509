// Checks what the user may see and do in the current account.
import type { TemplateResult } from 'lit-html'
import { Lang_txt } from '../langjs'
import * as txt from '../langjs/txt'
import { persistent } from '../storage/stores'
import { emptyState } from '../ui'
import { isLaboratory, isPractice } from '../wire/professions'
import { isRightGranted, laboratoryLayout, practiceLayout, type RightName, readRights } from '../wire/rightsLayouts'
import { currentAccount } from './currentAccount'

const laboratoryPermissions = () => readRights(laboratoryLayout, persistent.permissions)
const practicePermissions = () => readRights(practiceLayout, persistent.permissions)

/** `SupervisorsPermissions_OP` contains the user's role. Only laboratories and practices have such rights. */
const currentUserRights = (): Partial<Record<RightName | 'SupervisorsPermissions_OP', string>> => {
  const { kind } = currentAccount()
  if (isLaboratory(kind)) return laboratoryPermissions()
  if (isPractice(kind)) return practicePermissions()
  return {}
}

/** Whether the user has at least one of the rights. In practices and laboratories, administrators have all of them. */
export const hasAnyRight = (...names: RightName[]): boolean => {
  const rights = currentUserRights()
  return rights.SupervisorsPermissions_OP === 'admin' || names.some(name => isRightGranted(rights[name]))
}

/** Returns false if the user's rights are unknown. */
export const hasNoneOfRights = (...names: RightName[]): boolean =>
  currentUserRights().SupervisorsPermissions_OP === 'supervisors' && !hasAnyRight(...names)

export const missingRightsMessage = (): TemplateResult => emptyState(Lang_txt[txt.missingRights])

// Exported under the names that the platform's documentation uses.
export {
  laboratoryPermissions as Function_localStorageSupervisorsPermissions_lab,
  practicePermissions as Function_localStorageSupervisorsPermissions_dentiste,
}
