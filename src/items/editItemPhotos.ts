import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import type { ScreenDefinition } from '../core/screen'
import { loadEditableItemOrLeave } from './loadEditableItemOrLeave'
import { selectedItemId } from './navigation'
import { photoSlotsScreen } from './photoSlots'
import type { CompletePublication } from './publication'

export const photosEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const id = selectedItemId()
  return photoSlotsScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editPhotos],
    subtitle: `N° ${id}`,
    checkItem: () => loadEditableItemOrLeave(publication, id),
  })
}
