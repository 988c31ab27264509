// Opens the editor for the rights of a staff member, and defines the screen parameters that it reads.
import { openScreen, pressEffectMs } from '../core/navigation'
import { session } from '../core/storage/stores'
import { separatedTexts } from '../core/wire/codec'
import type { ScreenName } from '../core/wire/screenNames'
import type { StaffMember } from '../core/wire/settings'

export const rightsEditorParamsKind = 'SUPERVISORSPERMISSIONS'
/** The format of the screen parameters. `name` is the staff member's name, and `link` the id of their access to the account. */
export const rightsEditorParamsCodec = separatedTexts('<@>', 'kind', 'name', 'link')

/** The screen for editing the rights of staff, by kind of account. */
const editorScreens = {
  laboratoire: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
  dentiste: 'HomeAplication_p-Supervisors',
} as const
export type RightsEditorKind = keyof typeof editorScreens

type EditedMember = Pick<StaffMember, 'name' | 'link'>

/** Stores the staff member whose rights the editor has to show. */
const storeEditedMember = ({ name, link }: EditedMember) => {
  session.screenParams = rightsEditorParamsCodec.write({ kind: rightsEditorParamsKind, name, link })
}

/** Makes the editor open even if the user reloads the app while the button still looks pressed. */
const openAfterReload = (editorScreen: ScreenName) => {
  session.contentScreen = editorScreen
}

const pressedClass = 'fifth_hover'

/**
 * Shows the tapped button as pressed for a moment, and then opens the rights editor for the staff member. The editor also
 * opens if the user reloads the app during this moment.
 */
export const openRightsEditor = (editorKind: RightsEditorKind, member: EditedMember): void => {
  const editorScreen = editorScreens[editorKind]
  const tappedButton = document.getElementById(`BtnSP_${member.link}`)
  tappedButton?.classList.add(pressedClass)
  storeEditedMember(member)
  openAfterReload(editorScreen)
  openScreen(editorScreen, { target: 'content', delayMs: pressEffectMs })
}

// Exported under the name that the platform's documentation uses.
export { openRightsEditor as Function_SupervisorsPermissions }
