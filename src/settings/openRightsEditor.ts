// Opens the editor for the rights of a staff member, and defines the screen parameters that it reads.
import { openScreen, pressEffectMs } from '../core/navigation'
import { session } from '../core/storage/stores'
import { separatedTexts } from '../core/wire/codec'
import type { StaffMember } from '../core/wire/settings'

export const rightsEditorParamsKind = 'SUPERVISORSPERMISSIONS'
/** The name of the staff member, and in `link` the id of their access to the account. */
export const rightsEditorParamsCodec = separatedTexts('<@>', 'kind', 'name', 'link')

/** The kinds of accounts whose staff have rights. Each kind has its own editor. */
const editorScreens = {
  laboratoire: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
  dentiste: 'HomeAplication_p-Supervisors',
} as const
export type RightsEditorKind = keyof typeof editorScreens

/** Opens the editor for the rights of a staff member. The tapped button looks pressed until the editor opens. */
const openRightsEditor = (editorKind: RightsEditorKind, { name, link }: Pick<StaffMember, 'name' | 'link'>): void => {
  const screen = editorScreens[editorKind]
  const tappedButton = document.getElementById(`BtnSP_${link}`)
  // This class highlights the button.
  tappedButton?.classList.add('fifth_hover')
  session.screenParams = rightsEditorParamsCodec.write({ kind: rightsEditorParamsKind, name, link })
  // When the app is reloaded, it opens the stored screen. So the editor also opens if the app is reloaded during the
  // delay below, which lets the user see the highlighted button.
  session.contentScreen = screen
  openScreen(screen, { target: 'content', delayMs: pressEffectMs })
}

// The names in the platform's documents.
export { openRightsEditor as Function_SupervisorsPermissions }
