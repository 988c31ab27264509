// How users create an ad or a product. Whatever they save is a draft until they submit it.
//
//   The user taps                             What happens                                  What opens next
//   "New ad", or "+" in the list of products  `openNewItemForm`                             step 1: the text
//   "Next" on step 1                          the text is saved as a draft                  step 2: the photos
//   a slot on step 2, and then the camera     `addItemPhoto.ts` adds the photo              step 2 again
//   "Save" on step 2                          `submitButton` submits the draft for review   the list of items under review
//   "Back" on step 2                          the item stays a draft                        the draft's page
import { html } from 'lit-html'
import type { Guard } from '../core/guards'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { loadOrReloadScreen, redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { labelWithScreenReaderText, lineBreaksToHtml, notice, pageFooter, partOfTotalText } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { openItemScreen, ownItemsScreenName, selectedItemId, selectItem } from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import { publisherTab } from './publisherMenu'
import { submitButton } from './submitButton'
import { textFormScreen } from './textForm'

const stepTitle = (step: number) => ({
  title: () => labelWithScreenReaderText(Lang_txt[txt.createNew], partOfTotalText(step, 2)),
  // Screen readers already read "1 of 2" in the title.
  subtitle: html`<span aria-hidden="true">${step}/2</span>`,
})

// ---- Step 1: the text ----

export const newItemTextScreen = (publication: CompletePublication): ScreenDefinition => {
  const { createForm, requests } = publication.kind
  const openPhotos = (delayMs: number) => openItemScreen(publication, 'addFoto', selectedItemId(), delayMs)

  const skipIfDraftExists: Guard = () => {
    if (['', 'new'].includes(selectedItemId())) return true
    openPhotos(redirectDelayMs)
    return false
  }

  const createDraft = async (form: ItemForm) => {
    form.storePreview?.()
    // Without a response, the user can check in the list of drafts whether the item was created.
    const options = { screenToCheck: ownItemsScreenName(publication) }
    const { outcome, id } = await sendRequest(requests.create, () => form.toRequestValues(form.values()), options)
    // Select the new item at once. If this screen opens again, for example after the network was lost, it skips to step 2.
    if (outcome === outcomes.done) selectItem(publication, id)
    return outcome
  }

  return textFormScreen(publication, {
    ...stepTitle(1),
    tab: publisherTab.new,
    guards: [skipIfDraftExists],
    saveLabel: () => Lang_txt_G[txtG.next],
    saveIcon: 'chevron-right',
    canSaveUnchanged: true,
    loadForm: () => loadOrReloadScreen(createForm()),
    save: createDraft,
    onSaved: () => openPhotos(0),
  })
}

// ---- Step 2: the photos, which are optional ----

export const newItemPhotosScreen = async (publication: CompletePublication): Promise<ScreenDefinition> => {
  // Only loaded now, because step 1 doesn't need this code.
  const { photoSlotsScreen } = await import('./photoSlots')
  const { remarks, previewWithoutPhotos } = publication.kind
  const id = selectedItemId()
  return photoSlotsScreen(publication, {
    ...stepTitle(2),
    tab: publisherTab.new,
    preview: previewWithoutPhotos,
    footer: isLoading => {
      const text = remarks?.() ?? Lang_txt[txt.publicationRules]
      return [
        notice(lineBreaksToHtml(text.trim()), 'teal', { title: Lang_txt[txt.remarks] }),
        pageFooter(submitButton(publication, id, Lang_txt_G[txtG.save], { disabled: isLoading })),
      ]
    },
  })
}
