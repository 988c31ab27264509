// The rights of the signed-in person, and what screens do with them.
import { currentAccount } from './account'
import { openScreen } from './navigation'
import { persistent, session } from './storage/stores'
import { isLaboratory, isPractice } from './wire/professions'
import { type Flag, isOn, laboratoryLayout, practiceLayout, readPermissions } from './wire/rights'

export const Function_localStorageSupervisorsPermissions_lab = () =>
  readPermissions(laboratoryLayout, persistent.SupervisorsPermissions_OP)
export const Function_localStorageSupervisorsPermissions_dentiste = () =>
  readPermissions(practiceLayout, persistent.SupervisorsPermissions_OP)

/** The rights of the signed-in person in the current account; an account of another kind knows none. */
export const permissions = (): Partial<Record<Flag | 'SupervisorsPermissions_OP', string>> => {
  const { kind } = currentAccount()
  if (isLaboratory(kind)) return Function_localStorageSupervisorsPermissions_lab()
  return isPractice(kind) ? Function_localStorageSupervisorsPermissions_dentiste() : {}
}

/** A control shows to the administrator, or when one of its flags is on. */
export const granted = (flags: ReturnType<typeof permissions>, ...names: Flag[]) =>
  flags.SupervisorsPermissions_OP === 'admin' || names.some(name => isOn(flags[name]))

/** A refusal shows to staff only, when none of the flags is on. */
export const refused = (flags: ReturnType<typeof permissions>, ...names: Flag[]) =>
  flags.SupervisorsPermissions_OP === 'supervisors' && !granted(flags, ...names)

const editors: Record<string, 'HomeAplication_laboratoire_dentaire_p-Supervisors' | 'HomeAplication_p-Supervisors'> = {
  laboratoire: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
  dentiste: 'HomeAplication_p-Supervisors',
}

/** Opens the editor of one staff member's rights. */
export const Function_SupervisorsPermissions = (kind: string, name: string, link: string) => {
  document.getElementById(`BtnSP_${link}`)?.classList.add('fifth_hover')
  session.PAGE_TempValue = ['SUPERVISORSPERMISSIONS', name, link].join('<@>')
  const editor = Object.hasOwn(editors, kind) ? editors[kind] : undefined
  if (!editor) return
  session.Lastpage_HomeAplication = editor
  openScreen(editor, { in: 'content', after: 400 })
}
