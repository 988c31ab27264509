// The buttons for editing, publishing and deleting one of the account's own items.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { button, buttonWithStatus, type IconName, pageFooter, uiText } from '../core/ui'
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
import type { OwnItem, OwnItems } from './ownItems'
import type { Publication } from './publication'
import { validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

const hiddenWhileEdited = {
  fr: 'Ne sera plus visible avant la prochaine publication',
  ar: 'لن يظهر للآخرين حتى تنشره من جديد',
  en: 'Won’t be visible until you publish it again',
}

interface Target {
  publication: Publication
  id: string
  item: OwnItem
}

interface ActionButtonOptions {
  buttonId: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  /** Functions that open another screen or reload the page. After outcomes without a function, the page also reloads. */
  onOutcome: Partial<Record<WriteOutcome, () => unknown>>
}

const actionButton = (itemId: string, { buttonId, label, request, onOutcome, ...style }: ActionButtonOptions) => {
  const runAction = async () => {
    // The screen parameters can lack the id. Returning undefined makes the button ready again.
    if (!itemId) return undefined
    const { outcome } = await request()
    onOutcome[outcome]?.()
    return outcome
  }
  const handledOutcomes = Object.keys(onOutcome)
  return buttonWithStatus(label, runAction, {
    id: buttonId,
    stateId: `STATE_Btn_${buttonId}`,
    // The button calls these functions when it has shown the outcome for a moment.
    afterOutcome: {
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
      // `onOutcome` has already reacted. Without a function here, users could tap the button again until the page closes.
      ...Object.fromEntries(handledOutcomes.map(outcome => [outcome, () => {}])),
    },
    ...style,
  })
}

/** Announcements have no list of items under review, so the app goes back instead. */
const leaveSubmittedDraft = (reviewList: ScreenName | undefined) => {
  if (reviewList) {
    // The item can't be edited during the review.
    deselectItem()
    openScreen(reviewList, { target: 'content', delayMs: pressEffectMs })
  } else {
    deselectItemAndGoBack()
  }
}

const submitDraftButton = ({ publication, id }: Target) => {
  const reviewList = ownItemsScreenNameForState(publication, itemState.inReview)
  return actionButton(id, {
    buttonId: 'idSaveGo',
    label: Lang_txt[txt.publishAd],
    icon: 'send',
    // If there is no response, the user can check whether the list of items under review contains the draft.
    request: () => sendRequest(publication.kind.verbs.submit, () => ({ id }), { screenToCheck: reviewList }),
    onOutcome: {
      [outcomes.done]: () => leaveSubmittedDraft(reviewList),
      // A colleague has deleted the draft.
      [outcomes.nothingToDo]: showItemUnavailableAndGoBack,
    },
  })
}

const disabledEditButton = () =>
  button(html`${Lang_txt[txt.editText]}<br><small>${uiText('unavailable')}</small>`, () => {}, {
    kind: 'secondary',
    icon: 'pencil',
    disabled: true,
  })

const editButtons = ({ publication, id, item }: Target) => html`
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
const editPublishedItemButton = ({ publication, id }: Target) => {
  const { verbs, ownItems } = publication.kind
  // Some kinds of items, such as products, have their own label.
  const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
  const draftList = ownItemsScreenNameForState(publication, itemState.draft)
  return actionButton(id, {
    buttonId: 'idModifierGo',
    label: html`${label}<br><small>${localized(hiddenWhileEdited)}</small>`,
    icon: 'pencil',
    kind: 'secondary',
    // If there is no response, the user can check whether the item is in the list of drafts.
    request: () => sendRequest(verbs.returnToDraft, () => ({ id }), { screenToCheck: draftList }),
    onOutcome: {
      [outcomes.done]: () => {
        // Going back then opens the list that contains the draft, and not the list that the user came from.
        session.screenBeforeShortcut = ''
        openItemScreen(publication, ownItemPage, { id })
      },
    },
  })
}

/** The page reloads after every outcome, so that the button shows the current expiry date. */
const postponeExpiryButton = ({ id, item }: Target, postponeExpiry: NonNullable<OwnItems['postponeExpiry']>) => {
  // For one second, the user can see the outcome.
  const reload = () => reloadScreen(1000)
  return actionButton(id, {
    buttonId: 'idADDTIMEGo',
    label: html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`,
    icon: 'clock',
    kind: 'secondary',
    request: () => postponeExpiry(id),
    onOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
  })
}

const deleteButton = ({ publication, id, item }: Target) => {
  const { verbs, ownItems } = publication.kind
  const listWithItem = ownItemsScreenNameForState(publication, validItemState(item))
  return actionButton(id, {
    buttonId: 'idDellGo',
    label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
    icon: 'trash',
    kind: 'danger',
    // If there is no response, the user can check whether the item is still in its list, such as the list of drafts.
    request: () => sendRequest(verbs.delete, () => ({ id }), { screenToCheck: listWithItem }),
    // `nothingToDo` means that a colleague has already deleted the item.
    onOutcome: { [outcomes.done]: deselectItemAndGoBack, [outcomes.nothingToDo]: deselectItemAndGoBack },
  })
}

export const ownItemActions = (target: Target): TemplateResult => {
  const { item } = target
  const { ownItems, createForm } = target.publication.kind
  const isDraft = item.state === itemState.draft
  const editControls = createForm ? editButtons : disabledEditButton
  return html`
    <div class="own_actions">
      ${isDraft ? editControls(target) : nothing}
      ${item.renewable && ownItems.postponeExpiry ? postponeExpiryButton(target, ownItems.postponeExpiry) : nothing}
      ${item.state === itemState.published ? editPublishedItemButton(target) : nothing}
      ${deleteButton(target)}
    </div>
    ${isDraft ? pageFooter(submitDraftButton(target)) : nothing}`
}
