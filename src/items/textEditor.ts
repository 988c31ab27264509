// The screen where users change the text of a draft. Colleagues can edit the same draft at the same time: if one of them
// changes the price while the user changes the title, both changes are saved.
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { loadOrReloadScreen } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { outcomes } from '../core/wire/codec'
import { deselectItemAndGoBack, openItemScreen, ownItemPage, selectedItemId } from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import { publisherTab } from './publisherMenu'
import { textFormScreen } from './textForm'

export const textEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const { createForm, ownItems, requests } = publication.kind
  const id = selectedItemId()
  const loadFormOrGoBack = async () => {
    const item = (await ownItems.loadItem(id)) ?? (await deselectItemAndGoBack())
    return loadOrReloadScreen(createForm(item))
  }
  let loadedValues: ReturnType<ItemForm['values']>

  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    saveLabel: () => Lang_txt_G[txtG.save],
    icon: 'check',
    loadForm: async () => {
      const form = await loadFormOrGoBack()
      loadedValues = form.values()
      return form
    },
    save: async form => {
      const { outcome } = await sendRequest(requests.editText, async () => {
        // Only a form can convert an item to form values, and the displayed one contains what the user has typed.
        const stored = (await loadFormOrGoBack()).values()
        const merged = mergeChanges({ stored, loaded: loadedValues, edited: form.values() })
        return { id, ...form.toRequestValues(merged) }
      })
      return outcome
    },
    afterOutcome: {
      [outcomes.done]: () => openItemScreen(publication, ownItemPage, id, 0),
      [outcomes.nothingToDo]: deselectItemAndGoBack,
    },
  })
}
