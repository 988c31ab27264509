// The first step of creating an item: the user enters its text, which already saves the item as a draft.
import { publisherTab } from '../core/account/publisherMenu'
import type { Guard } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { outcomes } from '../core/wire/codec'
import { openItemScreen, ownItemsScreenName, selectedItemId, selectItemForNextScreen } from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import type { CompletePublication } from './publication'
import { textFormScreen } from './textForm'

/** Skips this step if the item already exists, for example because the connection was lost before step 2 opened. */
const skipTextIfCreated =
  (publication: CompletePublication): Guard =>
  () => {
    const id = selectedItemId()
    if (id === '' || id === 'new') return true
    openItemScreen(publication, 'addFoto', { delayMs: redirectDelayMs })
    return false
  }

export const newItemTextScreen = (publication: CompletePublication): ScreenDefinition =>
  textFormScreen(publication, {
    ...newItemStepTitle(1),
    tab: publisherTab.new,
    submitLabel: () => Lang_txt_G[txtG.next],
    submitIcon: 'chevron-right',
    nextScreen: 'addFoto',
    guards: [skipTextIfCreated(publication)],
    canSubmitUnchanged: true,
    load: async () => {
      const { createForm, requests } = publication.kind
      const form = await createForm()
      await form.prepareNewItem?.()
      const save = async () => {
        form.storePreview?.()
        const { outcome, id } = await sendRequest(requests.create, () => form.toRequestValues(form.values()), {
          screenToCheck: ownItemsScreenName(publication),
        })
        // Select the new item for the next step.
        if (outcome === outcomes.done) selectItemForNextScreen(publication, id)
        return outcome
      }
      return { form, save }
    },
  })
