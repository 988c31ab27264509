// The screen for changing the text of a draft. Colleagues can edit the same draft at the same time: if one of them changes
// the price while the user changes the title, both changes are saved.
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { createEditMerger } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { outcomes } from '../core/wire/codec'
import { loadEditableItemOrLeave } from './loadEditableItemOrLeave'
import { ownItemPage, selectedItemId } from './navigation'
import type { CompletePublication } from './publication'
import { textFormScreen } from './textForm'

const loadFilledForm = async (publication: CompletePublication, id: string) => {
  const form = await publication.kind.createForm()
  form.fill(await loadEditableItemOrLeave(publication, id))
  return form
}

export const textEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const id = selectedItemId()
  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    submitLabel: () => Lang_txt_G[txtG.save],
    submitIcon: 'check',
    nextScreen: ownItemPage,
    canSubmitUnchanged: false,
    load: async () => {
      const form = await loadFilledForm(publication, id)
      const merger = createEditMerger({
        // Only a form can convert an item to form values, and the displayed one contains what the user has typed.
        fetchStoredValues: async () => (await loadFilledForm(publication, id)).values(),
        getFormValues: () => form.values(),
      })
      merger.setBaseline(form.values())
      const save = async () => {
        const outcome = await merger.save(
          mergedValues => ({ id, ...form.toRequestValues(mergedValues) }),
          getValues => sendRequest(publication.kind.requests.editText, getValues),
        )
        // A colleague may have submitted or deleted the item.
        if (outcome === outcomes.nothingToDo) await loadEditableItemOrLeave(publication, id)
        return outcome
      }
      return { form, save }
    },
  })
}
