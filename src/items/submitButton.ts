// The button that submits a draft for review, on the last screen for a new item and on the draft's page.
import type { TemplateResult } from 'lit-html'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { type ButtonWithStatusOptions, buttonWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { deselectItemAndGoBack, ownListScreenName } from './navigation'
import type { Publication } from './publication'

export const submitButton = (
  publication: Publication,
  id: string,
  label: string,
  afterOutcome?: ButtonWithStatusOptions['afterOutcome'],
): TemplateResult => {
  const submit = async () => (await sendRequest(publication.kind.requests.submit, () => ({ id }))).outcome

  const openItemsInReview = () => {
    const reviewList = ownListScreenName(publication, itemState.inReview)
    // The item can't be edited during the review, so deselect it.
    if (reviewList) openScreen(reviewList, { target: 'content', params: '' })
    // Announcements have no list of items under review.
    else void deselectItemAndGoBack()
  }

  return buttonWithStatus(label, submit, {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'send',
    afterOutcome: { ...afterOutcome, [outcomes.done]: openItemsInReview },
  })
}
