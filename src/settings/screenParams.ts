// The staff member whose rights are to be ticked, as the list of the staff hands them over.
import { openScreen } from '../core/navigation'
import { session } from '../core/storage/stores'
import { record } from '../core/wire/codec'

export const memberToEditCodec = record('<@>', 'kind', 'name', 'link')
export const screenParamKind = 'SUPERVISORSPERMISSIONS'

const editors = {
  laboratoire: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
  dentiste: 'HomeAplication_p-Supervisors',
} as const

/** Opens the editor of one staff member's rights. */
export const Function_SupervisorsPermissions = (kind: keyof typeof editors, name: string, link: string) => {
  document.getElementById(`BtnSP_${link}`)?.classList.add('fifth_hover')
  session.screenParams = memberToEditCodec.write({ kind: screenParamKind, name, link })
  session.contentScreen = editors[kind]
  openScreen(editors[kind], { target: 'content', delayMs: 400 })
}
