// The screen where users change the text of a draft. Colleagues can edit the same draft at the same time: if one of them
// changes the price while the user changes the title, both changes are saved.
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { loadOrReloadScreen } from '../core/navigation'
import { createEditMerger } from '../core/request/mergingForm'
import type { ScreenDefinition } from '../core/screen'
import { outcomes } from '../core/wire/codec'
import { loadEditableItemOrLeave, openItemScreen, ownItemPage, selectedItemId } from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import { textFormScreen } from './textForm'

export const textEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const { createForm, requests } = publication.kind
  const id = selectedItemId()
  const loadFormOrLeave = async () => {
    const item = await loadEditableItemOrLeave(publication, id)
    return loadOrReloadScreen(createForm(item))
  }
  let form: ItemForm
  const merger = createEditMerger({
    // Only a form can convert an item to form values, and the displayed one contains what the user has typed.
    fetchStoredValues: async () => (await loadFormOrLeave()).values(),
    getFormValues: () => form.values(),
  })

  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    saveLabel: () => Lang_txt_G[txtG.save],
    saveIcon: 'check',
    canSaveUnchanged: false,
    loadForm: async () => {
      form = await loadFormOrLeave()
      merger.setBaseline(form.values())
      return form
    },
    save: async () => {
      const outcome = await merger.save(requests.editText, values => ({ id, ...form.toRequestValues(values) }))
      // A colleague may have submitted or deleted the item.
      if (outcome === outcomes.nothingToDo) await loadEditableItemOrLeave(publication, id)
      return outcome
    },
    onSaved: () => openItemScreen(publication, ownItemPage, id, 0),
  })
}
