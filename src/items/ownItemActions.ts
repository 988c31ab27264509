// The buttons for editing, publishing and deleting one of the account's own items.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { button, buttonWithStatus, type IconName, pageFooter } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import {
  deselectItem,
  deselectItemAndGoBack,
  openItemScreen,
  ownItemPage,
  ownItemsScreenNameForState,
} from './navigation'
import type { ItemDefinition, OwnItem, Publication } from './publication'
import { validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

const hiddenWhileEdited = {
  fr: 'Ne sera plus visible avant la prochaine publication',
  ar: 'لن يظهر للآخرين حتى تنشره من جديد',
  en: 'Won’t be visible until you publish it again',
}

type PostponeExpiry = NonNullable<ItemDefinition['ownItems']['postponeExpiry']>

/** The item that the buttons change. */
interface Target {
  publication: Publication
  id: string
  item: OwnItem
}

// ---- A button that changes the item ----

type OutcomeHandlers = Partial<Record<WriteOutcome, () => unknown>> & Record<typeof outcomes.done, () => unknown>

interface ActionButtonOptions {
  buttonId: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  /**
   * Functions to call for each outcome, usually to open another screen. If an outcome has no function, the page
   * reloads.
   */
  outcomeHandlers: OutcomeHandlers
}

/** Does nothing. As the handler of an outcome, this function keeps the button busy, so that users can't tap it again. */
const stayBusy = () => {}

/** Makes the page reload after each outcome for which `outcomeHandlers` contains no function. */
const reloadAfterOtherOutcomes = (outcomeHandlers: OutcomeHandlers) => ({
  [outcomes.done]: stayBusy,
  [outcomes.refused]: outcomeHandlers[outcomes.refused] ? stayBusy : reloadWithMessage,
  [outcomes.nothingToDo]: outcomeHandlers[outcomes.nothingToDo] ? stayBusy : reloadScreen,
})

/**
 * Returns a button that changes the item and shows the outcome. After an outcome without a handler, the page reloads. If
 * no item is selected, the button does nothing.
 */
const actionButton = ({ id }: Target, { buttonId, label, request, outcomeHandlers, ...style }: ActionButtonOptions) => {
  const runAction = async () => {
    if (!id) return undefined
    const { outcome } = await request()
    outcomeHandlers[outcome]?.()
    return outcome
  }
  return buttonWithStatus(label, runAction, {
    id: buttonId,
    stateId: `STATE_Btn_${buttonId}`,
    afterOutcome: reloadAfterOtherOutcomes(outcomeHandlers),
    ...style,
  })
}

// ---- Drafts ----

/**
 * Deselects a submitted draft, because it can't be edited during the review. Then opens the list of items under review.
 * Announcements have no such list, so the app goes back instead.
 */
const leaveSubmittedDraft = (reviewList: ScreenName | undefined) => {
  if (reviewList) {
    deselectItem()
    openScreen(reviewList, { target: 'content', delayMs: pressEffectMs })
  } else {
    deselectItemAndGoBack()
  }
}

/** Returns the "Publish" button, which submits a draft for review. */
const submitDraftButton = (target: Target) => {
  const { publication, id } = target
  const { Article_addFin: submitDraftRequest } = publication.kind.verbs
  const reviewList = ownItemsScreenNameForState(publication, itemState.inReview)
  return actionButton(target, {
    buttonId: 'idSaveGo',
    label: Lang_txt[txt.publishAd],
    icon: 'send',
    // If there is no response, the user can check whether the list of items under review contains the draft.
    request: () => sendRequest(submitDraftRequest, () => ({ id }), { screenToCheck: reviewList }),
    outcomeHandlers: {
      [outcomes.done]: () => leaveSubmittedDraft(reviewList),
      // A colleague has deleted the draft.
      [outcomes.nothingToDo]: showItemUnavailableAndGoBack,
    },
  })
}

/** True if the item can have photos. Job ads that were created without photos can't: they show a coloured card instead. */
const canHavePhotos = ({ publication, item }: Target) => item.photo !== '' || !publication.kind.previewWithoutPhotos

/** Returns the buttons that open the screens for editing the photos and the text of a draft. */
const editButtons = (target: Target) => {
  const { publication, id } = target
  return html`
    <div class="pair">
      ${button(Lang_txt[txt.editPhotos], () => openItemScreen(publication, 'myarticle_EditFoto', { id }), {
        id: 'idEditFoto',
        kind: 'secondary',
        icon: 'images',
        hidden: !canHavePhotos(target),
      })}
      ${button(Lang_txt[txt.editText], () => openItemScreen(publication, 'myarticle_EditTxt', { id }), {
        kind: 'secondary',
        icon: 'pencil',
      })}
    </div>`
}

/**
 * Returns the buttons for editing a draft. For announcements, returns a disabled button, because their text can't be
 * changed in the app.
 */
const draftEditButtons = (target: Target) =>
  target.publication.kind.ownItems.editButtonsReplacement?.() ?? editButtons(target)

// ---- Published items ----

/**
 * Reopens the item's page, which now shows a draft. Going back then opens the list that contains the draft, and not the
 * list that the user came from.
 */
const reopenAsDraft = ({ publication, id }: Target) => {
  session.screenBeforeShortcut = ''
  openItemScreen(publication, ownItemPage, { id })
}

/**
 * Returns the "Edit" button of a published item. Only drafts can be edited, so the button first turns the item into a
 * draft, which others no longer see.
 */
const editPublishedItemButton = (target: Target) => {
  const { publication, id } = target
  const { verbs, ownItems } = publication.kind
  // Some kinds of items, such as products, have their own label.
  const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
  const draftList = ownItemsScreenNameForState(publication, itemState.draft)
  return actionButton(target, {
    buttonId: 'idModifierGo',
    label: html`${label}<br><small>${localized(hiddenWhileEdited)}</small>`,
    icon: 'pencil',
    kind: 'secondary',
    // If there is no response, the user can check whether the item is in the list of drafts.
    request: () => sendRequest(verbs.myarticle_Modifier, () => ({ id }), { screenToCheck: draftList }),
    outcomeHandlers: { [outcomes.done]: () => reopenAsDraft(target) },
  })
}

/** How long the user can see the outcome before the page reloads. */
const outcomeDisplayMs = 1000

/**
 * Returns the button that postpones the expiry date of a published item. The page reloads after every outcome, so that
 * the button shows the current expiry date.
 */
const postponeExpiryButton = (target: Target, postponeExpiry: PostponeExpiry) => {
  const { id, item } = target
  const reload = () => reloadScreen(outcomeDisplayMs)
  return actionButton(target, {
    buttonId: 'idADDTIMEGo',
    label: html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`,
    icon: 'clock',
    kind: 'secondary',
    request: () => postponeExpiry(id),
    outcomeHandlers: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
  })
}

// ---- All items ----

/** Returns the button that deletes the item and then goes back. */
const deleteButton = (target: Target) => {
  const { publication, id, item } = target
  const { verbs, ownItems } = publication.kind
  const listWithItem = ownItemsScreenNameForState(publication, validItemState(item))
  return actionButton(target, {
    buttonId: 'idDellGo',
    label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
    icon: 'trash',
    kind: 'danger',
    // If there is no response, the user can check whether the item is still in its list, such as the list of drafts.
    request: () => sendRequest(verbs.myarticle_Dell, () => ({ id }), { screenToCheck: listWithItem }),
    // `nothingToDo` means that a colleague has already deleted the item.
    outcomeHandlers: { [outcomes.done]: deselectItemAndGoBack, [outcomes.nothingToDo]: deselectItemAndGoBack },
  })
}

/** Returns the buttons for what the user can do with the item in its current state. */
export const ownItemActions = (target: Target): TemplateResult => {
  const { publication, item } = target
  const isDraft = item.state === itemState.draft
  const isPublished = item.state === itemState.published
  const { postponeExpiry } = publication.kind.ownItems
  const canPostponeExpiry = item.renewable && postponeExpiry !== undefined
  const expiryButton = canPostponeExpiry ? postponeExpiryButton(target, postponeExpiry) : nothing
  const editButton = isPublished ? editPublishedItemButton(target) : nothing
  return html`
    <div class="own_actions">
      ${isDraft ? draftEditButtons(target) : nothing}
      ${expiryButton} ${editButton} ${deleteButton(target)}
    </div>
    ${isDraft ? pageFooter(submitDraftButton(target)) : nothing}`
}
