// The buttons with which users edit, publish and delete one of their account's own items.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { button, type IconName, outcomeButton, pageFooter } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { leaveItem, openItemScreen, ownListByState } from './navigation'
import type { OwnItem, Publication } from './publication'
import { stateOf } from './states'
import { leaveUnavailableItem } from './unavailableItem'

const hiddenWhileEdited = {
  fr: 'Ne sera plus visible avant la prochaine publication',
  ar: 'لن يظهر للآخرين حتى تنشره من جديد',
  en: 'Won’t be visible until you publish it again',
}

/** The item that the buttons change. */
interface Target {
  publication: Publication
  id: string
  item: OwnItem
}

// ---- A button that changes the item ----

interface ActionButtonOptions {
  buttonId: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  /** What to do as soon as the server has responded. By default, the page is reloaded if the change was refused. */
  onOutcome: Partial<Record<WriteOutcome, () => unknown>>
}

/** Follows an outcome that has already opened another screen. The button stays busy, so nobody taps it meanwhile. */
const stayBusy = () => {}

/** A button that sends a request to change the item, and then calls the function for its outcome. */
const actionButton = ({ id }: Target, { buttonId, label, request, onOutcome, ...style }: ActionButtonOptions) => {
  const runAction = async () => {
    // Without a selected item, do nothing. Returning undefined makes the button ready again.
    if (!id) return undefined
    const { outcome } = await request()
    onOutcome[outcome]?.()
    return outcome
  }
  const handledOutcomes = Object.keys(onOutcome).map(outcome => [outcome, stayBusy])
  return outcomeButton(label, runAction, {
    id: buttonId,
    stateId: `STATE_Btn_${buttonId}`,
    afterOutcome: {
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
      ...Object.fromEntries(handledOutcomes),
    },
    ...style,
  })
}

// ---- Drafts ----

/** Submits a draft. It is published after a review. */
const publishButton = (target: Target) => {
  const { publication, id } = target
  const { verbs, ownItems } = publication.kind
  const leaveAfterPublishing = () => {
    session.screenParams = ''
    if (ownItems.loadList) openItemScreen(publication, 'myarticle_n')
    else leaveItem()
  }
  return actionButton(target, {
    buttonId: 'idSaveGo',
    label: Lang_txt[txt.publishAd],
    icon: 'send',
    request: () =>
      ask(verbs.Article_addFin, () => ({ id }), { screenToCheck: ownListByState(publication, itemState.inReview) }),
    // There is nothing to do if a colleague has deleted the draft.
    onOutcome: { [outcomes.done]: leaveAfterPublishing, [outcomes.nothingToDo]: leaveUnavailableItem },
  })
}

/** Opens the screens where the photos and the text of a draft are edited. */
const editButtons = ({ publication, id, item }: Target) => {
  // Where photos are optional, an item that was created without any can't get them later.
  const canHavePhotos = item.photo !== '' || publication.kind.previewWithoutPhotos === undefined
  return html`
    <div class="pair">
      ${button(Lang_txt[txt.editPhotos], () => openItemScreen(publication, 'myarticle_EditFoto', { id }), {
        id: 'idEditFoto',
        kind: 'secondary',
        icon: 'images',
        hidden: !canHavePhotos,
      })}
      ${button(Lang_txt[txt.editText], () => openItemScreen(publication, 'myarticle_EditTxt', { id }), {
        kind: 'secondary',
        icon: 'pencil',
      })}
    </div>`
}

// ---- Published items ----

/** Turns a published item into a draft again, so that it can be edited. */
const unpublishButton = (target: Target) => {
  const { publication, id } = target
  const { verbs, ownItems } = publication.kind
  const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
  const reopenAsDraft = () => {
    // The list that the user came from no longer contains the item. Going back opens the drafts instead.
    session.returnScreen = ''
    openItemScreen(publication, 'myarticle_afiche', { id })
  }
  return actionButton(target, {
    buttonId: 'idModifierGo',
    label: html`${label}<br><small>${localized(hiddenWhileEdited)}</small>`,
    icon: 'pencil',
    kind: 'secondary',
    request: () =>
      ask(verbs.myarticle_Modifier, () => ({ id }), { screenToCheck: ownListByState(publication, itemState.draft) }),
    onOutcome: { [outcomes.done]: reopenAsDraft },
  })
}

/** Keeps the item published for longer. Shows the current expiry date. */
const postponeExpiryButton = (target: Target) => {
  const { publication, id, item } = target
  const { postponeExpiry } = publication.kind.ownItems
  if (!item.renewable || !postponeExpiry) return nothing
  // Reload after any outcome, to show the current date. Wait a moment, so that the user can see the outcome.
  const reload = () => reloadScreen(1000)
  return actionButton(target, {
    buttonId: 'idADDTIMEGo',
    label: html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`,
    icon: 'clock',
    kind: 'secondary',
    request: () => postponeExpiry(id),
    onOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
  })
}

// ---- All items ----

/** Deletes the item, and then goes back. */
const deleteButton = (target: Target) => {
  const { publication, id, item } = target
  const { verbs, ownItems } = publication.kind
  return actionButton(target, {
    buttonId: 'idDellGo',
    label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
    icon: 'trash',
    kind: 'danger',
    request: () =>
      ask(verbs.myarticle_Dell, () => ({ id }), { screenToCheck: ownListByState(publication, stateOf(item)) }),
    // There is nothing to do if a colleague has already deleted the item.
    onOutcome: { [outcomes.done]: leaveItem, [outcomes.nothingToDo]: leaveItem },
  })
}

/** The buttons for what the user can do with the item in its current state. */
export const ownItemActions = (target: Target) => {
  const { publication, item } = target
  const isDraft = item.state === itemState.draft
  const isPublished = item.state === itemState.published
  const { editButtonsReplacement } = publication.kind.ownItems
  return html`
    <div class="own_actions">
      ${isDraft ? (editButtonsReplacement?.() ?? editButtons(target)) : nothing}
      ${postponeExpiryButton(target)} ${isPublished ? unpublishButton(target) : nothing} ${deleteButton(target)}
    </div>
    ${isDraft ? pageFooter(publishButton(target)) : nothing}`
}
