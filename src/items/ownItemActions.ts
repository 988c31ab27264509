// The buttons for editing, publishing and deleting one of the account's own items. If a request gets no response,
// the user can check `screenToCheck`, the list that the item should have moved to or left.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, reloadScreen, reloadWithMessage, runUnlessScreenOpens } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { button, buttonWithStatus, type IconName, pageFooter, uiText } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import { deselectItemAndGoBack, openItemScreen, ownItemPage, ownItemsScreenNameForState } from './navigation'
import type { OwnItem, OwnItems, Publication } from './publication'
import { validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

const hiddenWhileEdited = {
  fr: 'Ne sera plus visible avant la prochaine publication',
  ar: 'لن يظهر للآخرين حتى تنشره من جديد',
  en: 'Won’t be visible until you publish it again',
}

interface SelectedItem {
  publication: Publication
  id: string
  item: OwnItem
}

/** How long users see the outcome before the page reloads. */
const outcomeDisplayMs = 500

interface ActionButtonOptions {
  buttonId: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  // Each of these functions opens another screen or reloads the page.
  onDone: () => unknown
  onRefused?: () => unknown
  onNothingToDo?: () => unknown
}

/** A button that changes the item. It does nothing if no item is selected. */
const actionButton = (
  itemId: string,
  {
    buttonId,
    label,
    request,
    onDone,
    onRefused = () => setTimeout(reloadWithMessage, outcomeDisplayMs),
    onNothingToDo = () => reloadScreen(outcomeDisplayMs),
    ...style
  }: ActionButtonOptions,
): TemplateResult => {
  const reactions = { [outcomes.refused]: onRefused, [outcomes.nothingToDo]: onNothingToDo }
  const runAction = async () => {
    if (!itemId) return undefined
    const { outcome } = await request()
    // The next screen already begins to open while the button shows the outcome. `afterOutcome` would only open it later.
    if (outcome === outcomes.done) runUnlessScreenOpens(onDone)
    else reactions[outcome]()
    return outcome
  }
  // With a function for each outcome, the button can't be tapped again until the page closes.
  const stayBusy = () => {}
  return buttonWithStatus(label, runAction, {
    id: buttonId,
    stateId: `STATE_Btn_${buttonId}`,
    afterOutcome: { [outcomes.done]: stayBusy, [outcomes.refused]: stayBusy, [outcomes.nothingToDo]: stayBusy },
    ...style,
  })
}

/** Announcements have no list of items under review, so the app goes back instead. */
const leaveSubmittedDraft = (reviewList: ScreenName | undefined) => {
  if (reviewList) {
    // The item can't be edited during the review, so deselect it.
    openScreen(reviewList, { target: 'content', delayMs: pressEffectMs, params: '' })
  } else {
    deselectItemAndGoBack()
  }
}

const submitDraftButton = ({ publication, id }: SelectedItem) => {
  const reviewList = ownItemsScreenNameForState(publication, itemState.inReview)
  return actionButton(id, {
    buttonId: 'idSaveGo',
    label: Lang_txt[txt.publishAd],
    icon: 'send',
    request: () => sendRequest(publication.kind.requests.submit, () => ({ id }), { screenToCheck: reviewList }),
    onDone: () => leaveSubmittedDraft(reviewList),
    // A colleague has deleted the draft.
    onNothingToDo: showItemUnavailableAndGoBack,
  })
}

const disabledEditButton = () =>
  button(html`${Lang_txt[txt.editText]}<br><small>${uiText('unavailable')}</small>`, () => {}, {
    kind: 'secondary',
    icon: 'pencil',
    disabled: true,
  })

const editButtons = ({ publication, id, item }: SelectedItem) => html`
  <div class="pair">
    ${button(Lang_txt[txt.editPhotos], () => openItemScreen(publication, 'myarticle_EditFoto', { id }), {
      id: 'idEditFoto',
      kind: 'secondary',
      icon: 'images',
      // Job ads that were created without photos can't have any: they show a coloured card instead.
      hidden: item.photo === '' && publication.kind.previewWithoutPhotos !== undefined,
    })}
    ${button(Lang_txt[txt.editText], () => openItemScreen(publication, 'myarticle_EditTxt', { id }), {
      kind: 'secondary',
      icon: 'pencil',
    })}
  </div>`

/** Only drafts can be edited, so this button first turns the item into a draft, which others no longer see. */
const editPublishedItemButton = ({ publication, id }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
  const draftList = ownItemsScreenNameForState(publication, itemState.draft)
  return actionButton(id, {
    buttonId: 'idModifierGo',
    label: html`${label}<br><small>${localized(hiddenWhileEdited)}</small>`,
    icon: 'pencil',
    kind: 'secondary',
    request: () => sendRequest(requests.returnToDraft, () => ({ id }), { screenToCheck: draftList }),
    onDone: () => {
      // Going back then opens the list that contains the draft, and not the list that the user came from.
      session.screenBeforeShortcut = ''
      openItemScreen(publication, ownItemPage, { id })
    },
  })
}

/** The page reloads after every outcome, so that the button shows the current expiry date. */
const postponeExpiryButton = ({ id, item }: SelectedItem, postponeExpiry: NonNullable<OwnItems['postponeExpiry']>) => {
  // For one second, the user can see the outcome.
  const reload = () => reloadScreen(1000)
  return actionButton(id, {
    buttonId: 'idADDTIMEGo',
    label: html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`,
    icon: 'clock',
    kind: 'secondary',
    request: () => postponeExpiry(id),
    onDone: reload,
    onRefused: reload,
    onNothingToDo: reload,
  })
}

const deleteButton = ({ publication, id, item }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const listWithItem = ownItemsScreenNameForState(publication, validItemState(item))
  return actionButton(id, {
    buttonId: 'idDellGo',
    label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
    icon: 'trash',
    kind: 'danger',
    request: () => sendRequest(requests.delete, () => ({ id }), { screenToCheck: listWithItem }),
    onDone: deselectItemAndGoBack,
    // A colleague has already deleted the item.
    onNothingToDo: deselectItemAndGoBack,
  })
}

export const ownItemActions = (selected: SelectedItem): TemplateResult => {
  const { item } = selected
  const { ownItems, createForm } = selected.publication.kind
  const isDraft = item.state === itemState.draft
  const editControls = createForm ? editButtons : disabledEditButton
  return html`
    <div class="own_actions">
      ${isDraft ? editControls(selected) : nothing}
      ${item.renewable && ownItems.postponeExpiry ? postponeExpiryButton(selected, ownItems.postponeExpiry) : nothing}
      ${item.state === itemState.published ? editPublishedItemButton(selected) : nothing}
      ${deleteButton(selected)}
    </div>
    ${isDraft ? pageFooter(submitDraftButton(selected)) : nothing}`
}
