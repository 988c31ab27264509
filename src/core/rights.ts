// What the user may see and do in the current account.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { isLaboratory, isPractice } from './wire/professions'
import { isRightGranted, laboratoryLayout, practiceLayout, type RightName, readPermissions } from './wire/rights'

const laboratoryPermissions = () => readPermissions(laboratoryLayout, persistent.permissions)
const practicePermissions = () => readPermissions(practiceLayout, persistent.permissions)

/** The user's rights by name. Empty unless the account belongs to a laboratory or a practice. */
export const currentUserRights = (): Partial<Record<RightName | 'SupervisorsPermissions_OP', string>> => {
  const { kind } = currentAccount()
  if (isLaboratory(kind)) return laboratoryPermissions()
  if (isPractice(kind)) return practicePermissions()
  return {}
}

/** Whether the user has one of these rights. Administrators have all of them. */
export const hasAnyRight = (rights: ReturnType<typeof currentUserRights>, ...names: RightName[]): boolean =>
  rights.SupervisorsPermissions_OP === 'admin' || names.some(name => isRightGranted(rights[name]))

/** True for staff members who have none of these rights. False if the user's rights are unknown. */
export const lacksAllRights = (rights: ReturnType<typeof currentUserRights>, ...names: RightName[]): boolean =>
  rights.SupervisorsPermissions_OP === 'supervisors' && !hasAnyRight(rights, ...names)

// The platform's documents call these functions by the names after `as`.
export {
  laboratoryPermissions as Function_localStorageSupervisorsPermissions_lab,
  practicePermissions as Function_localStorageSupervisorsPermissions_dentiste,
}
