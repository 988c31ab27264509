// The two steps of creating an item: entering its text, which already saves the item as a draft, and adding photos.
import { html } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs } from '../core/navigation'
import { publisherTab } from '../core/publisherMenu'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { type Guard, redrawScreen, type ScreenDefinition } from '../core/screen'
import {
  buttonWithStatus,
  labelWithScreenReaderText,
  lineBreaksToHtml,
  notice,
  pageFooter,
  partOfTotalText,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import {
  deselectItem,
  itemScreenName,
  openItemScreen,
  ownItemList,
  ownItemsScreenName,
  selectedItemId,
  selectItemForNextScreen,
} from './navigation'
import { photoSlotsScreen } from './photoSlots'
import type { CompletePublication } from './publication'
import { textFormScreen } from './textForm'

const stepTitle = (step: 1 | 2) => labelWithScreenReaderText(Lang_txt[txt.createNew], partOfTotalText(step, 2))

/** Screen readers already read "1 of 2" in the title. */
const stepNumber = (step: 1 | 2) => html`<span aria-hidden="true">${step}/2</span>`

// ---- Step 1: the text ----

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
    tab: publisherTab.new,
    title: () => stepTitle(1),
    subtitle: stepNumber(1),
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

// ---- Step 2: the photos ----

const reviewList = ownItemList(itemState.inReview)

const submitForReview = async (publication: CompletePublication, id: string) => {
  // No item is selected. Returning undefined makes the button ready again.
  if (!id) return undefined
  const { outcome } = await sendRequest(publication.kind.requests.submit, () => ({ id }), {
    screenToCheck: itemScreenName(publication, reviewList),
  })
  // The item can't be edited during the review, so deselect it.
  if (outcome === outcomes.done) deselectItem()
  if (outcome === outcomes.nothingToDo) {
    // A colleague has deleted the item. This is rare, so the code for messages is only loaded now.
    const { showFlashMessage } = await import('../core/flashMessages')
    showFlashMessage('gone')
  }
  return outcome
}

const submitButton = (publication: CompletePublication, id: string, isLoading: boolean) =>
  buttonWithStatus(Lang_txt_G[txtG.save], () => submitForReview(publication, id), {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'send',
    disabled: isLoading,
    afterOutcome: {
      [outcomes.done]: () => openItemScreen(publication, reviewList, { delayMs: 0 }),
      [outcomes.refused]: reloadWithMessage,
    },
  })

export const newItemPhotosScreen = (publication: CompletePublication): ScreenDefinition => {
  const { remarks, previewWithoutPhotos } = publication.kind
  const id = selectedItemId()
  return photoSlotsScreen(publication, {
    tab: publisherTab.new,
    title: () => stepTitle(2),
    subtitle: stepNumber(2),
    // New job ads first show a preview of their card. Once the user has chosen photos, this displays the photo slots.
    preview: () => previewWithoutPhotos?.(redrawScreen),
    footer: isLoading => {
      const text = remarks?.() ?? Lang_txt[txt.publicationRules]
      return [
        notice(lineBreaksToHtml(text.trim()), 'teal', { title: Lang_txt[txt.remarks] }),
        pageFooter(submitButton(publication, id, isLoading)),
      ]
    },
  })
}
