import { openScreen, pressEffectMs } from '../core/navigation'
import { session } from '../core/storage/stores'
import { separatedTexts } from '../core/wire/codec'
import type { StaffMember } from '../core/wire/settings'

export const rightsEditorParamsKind = 'SUPERVISORSPERMISSIONS'
/** `name` is the staff member's name, and `link` the id of their access to the account. */
export const rightsEditorParamsCodec = separatedTexts('<@>', 'kind', 'name', 'link')

const editorScreens = {
  laboratoire: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
  dentiste: 'HomeAplication_p-Supervisors',
} as const

export const openRightsEditor = (
  editorKind: keyof typeof editorScreens,
  { name, link }: Pick<StaffMember, 'name' | 'link'>,
): void => {
  const editorScreen = editorScreens[editorKind]
  const tappedButton = document.getElementById(`BtnSP_${link}`)
  // Makes the button look pressed.
  tappedButton?.classList.add('fifth_hover')
  session.screenParams = rightsEditorParamsCodec.write({ kind: rightsEditorParamsKind, name, link })
  // Makes the editor open even if the user reloads the app while the button still looks pressed.
  session.contentScreen = editorScreen
  openScreen(editorScreen, { target: 'content', delayMs: pressEffectMs })
}

// Exported under the name that the platform's documentation uses.
export { openRightsEditor as Function_SupervisorsPermissions }
