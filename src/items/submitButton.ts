// The button that submits a draft for review, on the last screen for a new item and on the draft's page.
import type { TemplateResult } from 'lit-html'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { buttonWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { deselectItemAndGoBack, ownItemsScreenNameForState, showItemUnavailableAndGoBack } from './navigation'
import type { Publication } from './publication'

export const submitButton = (
  publication: Publication,
  id: string,
  label: string,
  options: { disabled?: boolean; doneDisplayMs?: number },
): TemplateResult => {
  // Announcements have no list of items under review.
  const reviewList = ownItemsScreenNameForState(publication, itemState.inReview)

  const submit = async () => {
    const { outcome } = await sendRequest(publication.kind.requests.submit, () => ({ id }), {
      // Without a response, the user can check in this list whether the item was submitted.
      screenToCheck: reviewList,
    })
    // A colleague has deleted the item.
    if (outcome === outcomes.nothingToDo) return showItemUnavailableAndGoBack()
    return outcome
  }

  return buttonWithStatus(label, submit, {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'send',
    ...options,
    afterOutcome: {
      [outcomes.done]: () => {
        // The item can't be edited during the review, so deselect it.
        if (reviewList) openScreen(reviewList, { target: 'content', params: '' })
        else void deselectItemAndGoBack()
      },
      // A colleague may have submitted the item, and it may be published. The reloaded screen shows its current state.
      [outcomes.refused]: reloadScreen,
    },
  })
}
