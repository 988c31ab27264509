// What the signed-in person may see and do in the account.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { isLaboratory, isPractice } from './wire/professions'
import { isOn, laboratoryLayout, practiceLayout, type RightName, readPermissions } from './wire/rights'

const Function_localStorageSupervisorsPermissions_lab = () => readPermissions(laboratoryLayout, persistent.permissions)
const Function_localStorageSupervisorsPermissions_dentiste = () =>
  readPermissions(practiceLayout, persistent.permissions)

/** The rights of the signed-in person in the current account; an account of another kind knows none. */
export const permissions = (): Partial<Record<RightName | 'SupervisorsPermissions_OP', string>> => {
  const { kind } = currentAccount()
  if (isLaboratory(kind)) return Function_localStorageSupervisorsPermissions_lab()
  return isPractice(kind) ? Function_localStorageSupervisorsPermissions_dentiste() : {}
}

/** A control shows to the administrator, or when one of its flags is on. */
export const hasAnyRight = (flags: ReturnType<typeof permissions>, ...names: RightName[]) =>
  flags.SupervisorsPermissions_OP === 'admin' || names.some(name => isOn(flags[name]))

/** A refusal shows to staff only, when none of the flags is on. */
export const lacksRights = (flags: ReturnType<typeof permissions>, ...names: RightName[]) =>
  flags.SupervisorsPermissions_OP === 'supervisors' && !hasAnyRight(flags, ...names)
