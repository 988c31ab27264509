// The second step of creating an item: the user adds photos, and submits the item for review.
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadWithMessage } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen, type ScreenDefinition } from '../core/screen'
import { buttonWithStatus, lineBreaksToHtml, notice, pageFooter } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { deselectItem, itemScreenName, openItemScreen, ownItemList, selectedItemId } from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import { photoSlotsScreen } from './photoSlots'
import type { CompletePublication } from './publication'

const reviewList = ownItemList(itemState.inReview)

export const newItemPhotosScreen = (publication: CompletePublication): ScreenDefinition => {
  const { requests, remarks, previewWithoutPhotos } = publication.kind
  const id = selectedItemId()

  const submitForReview = async () => {
    // No item is selected. Returning undefined makes the button ready again.
    if (!id) return undefined
    const { outcome } = await sendRequest(requests.submit, () => ({ id }), {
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

  const submitButton = (isLoading: boolean) =>
    buttonWithStatus(Lang_txt_G[txtG.save], submitForReview, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'send',
      disabled: isLoading,
      afterOutcome: {
        [outcomes.done]: () => openItemScreen(publication, reviewList, { delayMs: 0 }),
        [outcomes.refused]: reloadWithMessage,
      },
    })

  return photoSlotsScreen(publication, {
    ...newItemStepTitle(2),
    tab: publisherTab.new,
    // New job ads show a preview of their card until the user chooses to add photos. `redrawScreen` then displays the
    // photo slots.
    preview: () => previewWithoutPhotos?.(redrawScreen),
    footer: isLoading => {
      const text = remarks?.() ?? Lang_txt[txt.publicationRules]
      return [
        notice(lineBreaksToHtml(text.trim()), 'teal', { title: Lang_txt[txt.remarks] }),
        pageFooter(submitButton(isLoading)),
      ]
    },
  })
}
