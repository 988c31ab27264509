// How users create an ad or a product. Whatever they save is a draft until they submit it.
//
//   The user taps                             What happens                                  What opens next
//   "Create an ad" or, for products, "+"      `openNewItemForm`                             step 1: the text
//   "Next" on step 1                          the text is saved as a draft                  step 2: the photos
//   a slot on step 2, and then the camera     `addItemPhoto.ts` adds the photo              step 2 again
//   "Save" on step 2                          `submitButton` submits the draft for review   the list of items under review
//   "Back" on step 2                          the item stays a draft                        the draft's page
//
// "Create an ad" is a tab in `publisherMenu.ts` for advertisers, and a button in `accountItemsNav.ts` for others. "+" is on the
// suppliers' screen `publishedProducts.ts`.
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
import { openItemScreen, selectedItemId, selectItem } from './navigation'
import type { CompletePublication } from './publication'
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

  const openPhotos = (draftId: string, delayMs: number) => openItemScreen(publication, 'addFoto', draftId, delayMs)

  /** The selected item is "new" until `save` selects the draft. */
  const openPhotosIfTextIsSaved: Guard = () => {
    const id = selectedItemId()
    if (['', 'new'].includes(id)) return true
    openPhotos(id, redirectDelayMs)
    return false
  }

  return textFormScreen(publication, {
    ...stepTitle(1),
    tab: publisherTab.new,
    guards: [openPhotosIfTextIsSaved],
    saveLabel: () => Lang_txt_G[txtG.next],
    icon: 'chevron-right',
    loadForm: () => loadOrReloadScreen(createForm()),
    save: async form => {
      form.storePreview?.()
      const { outcome, id } = await sendRequest(requests.create, () => form.toRequestValues(form.values()))
      // If this screen opens again before step 2, for example because the network was lost, it must not create a second draft.
      if (outcome === outcomes.done) selectItem(publication, id)
      return outcome
    },
    afterOutcome: { [outcomes.done]: () => openPhotos(selectedItemId(), 0) },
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
    footer: () => {
      const text = remarks?.() ?? Lang_txt[txt.publicationRules]
      return [
        notice(lineBreaksToHtml(text.trim()), 'teal', { title: Lang_txt[txt.remarks] }),
        pageFooter(submitButton(publication, id, Lang_txt_G[txtG.save])),
      ]
    },
  })
}
