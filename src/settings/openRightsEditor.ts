import { currentAccount } from '../core/account/currentAccount'
import { openScreen, pressEffectMs } from '../core/navigation'
import { separatedTexts } from '../core/wire/codec'
import { isLaboratory } from '../core/wire/professions'
import type { StaffMember } from '../core/wire/settings'

export const rightsEditorParamsKind = 'SUPERVISORSPERMISSIONS'
/** `name` is the staff member's name, and `link` the id of their access to the account. */
export const rightsEditorParamsCodec = separatedTexts('<@>', 'kind', 'name', 'link')

export const openRightsEditor = ({ name, link }: StaffMember): void => {
  // Both names stand for the same screen.
  const editorScreen = isLaboratory(currentAccount().kind)
    ? 'HomeAplication_laboratoire_dentaire_p-Supervisors'
    : 'HomeAplication_p-Supervisors'
  const params = rightsEditorParamsCodec.write({ kind: rightsEditorParamsKind, name, link })
  openScreen(editorScreen, { target: 'content', delayMs: pressEffectMs, params })
}

// Exported under the name that the platform's documentation uses.
export { openRightsEditor as Function_SupervisorsPermissions }
