// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, reloadScreen, reloadWithMessage, runUnlessScreenOpens } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { removeNoticeLinks } from '../core/request/unconfirmedChanges'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  button,
  buttonWithStatus,
  card,
  type IconName,
  labelledValueList,
  loadingMessage,
  notice,
  pageFooter,
  uiText,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { itemState, itemStates } from '../core/wire/items'
import { accountItemsNav, itemStateLabelsAndIcons, validItemState } from './accountItemsNav'
import {
  deselectItemAndGoBack,
  fromNotification,
  openItemScreen,
  ownItemPage,
  ownItemsScreenName,
  ownItemsScreenNameForState,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
  showItemUnavailableAndGoBack,
} from './navigation'
import type { OwnItem, OwnItems, Publication } from './publication'

// ---- The notice about the item's state, with the next step for users who may change the item ----

const stateHints = {
  fr: {
    draftHint: 'Personne d’autre ne le voit avant sa publication.',
    refusedHint: 'Corrigez, puis publiez de nouveau.',
    reviewHint: 'Modification possible après l’examen.',
    refusedWithFixedTextHint:
      'Le texte ne peut pas être modifié dans l’application. Changez les photos et publiez de nouveau, ou supprimez l’annonce.',
  },
  ar: {
    draftHint: 'لن يراه الآخرون قبل أن تنشره.',
    refusedHint: 'صحّحه ثم انشره من جديد.',
    reviewHint: 'ستتمكن من تعديله بعد المراجعة.',
    refusedWithFixedTextHint: 'لا يمكن تعديل نصه في التطبيق. غيّر صوره وانشره من جديد، أو احذفه.',
  },
  en: {
    draftHint: 'Nobody else sees this until you publish it.',
    refusedHint: 'Correct it, then publish it again.',
    reviewHint: 'You can change it once the review is over.',
    refusedWithFixedTextHint:
      'Its text can’t be changed in the app. Change its photos and publish it again, or delete it.',
  },
}

const stateTones = {
  [itemState.draft]: 'orange',
  [itemState.inReview]: 'teal',
  [itemState.published]: 'green',
} as const

interface StateNoticeOptions {
  /** Whether the user may change the item. */
  mayChange: boolean
  /** False if the app can only change the item's photos. */
  canEditText: boolean
}

const isRefusedDraft = ({ state, refused }: OwnItem) => state === itemState.draft && refused === true

const nextStepHint = (item: OwnItem, { mayChange, canEditText }: StateNoticeOptions) => {
  if (!mayChange) return nothing
  const hints = localized(stateHints)
  if (isRefusedDraft(item)) return canEditText ? hints.refusedHint : hints.refusedWithFixedTextHint
  if (item.state === itemState.draft) return hints.draftHint
  if (item.state === itemState.inReview && canEditText) return hints.reviewHint
  return nothing
}

const stateNotice = (item: OwnItem, options: StateNoticeOptions) => {
  const state = validItemState(item)
  if (!state) return nothing
  const isRefused = isRefusedDraft(item)
  return notice(nextStepHint(item, options), isRefused ? 'red' : stateTones[state], {
    // This id keeps the app from scrolling past the notice when the user returns to the page.
    id: state === itemState.draft ? 'unpublished' : undefined,
    title: isRefused ? uiText('refused') : itemStateLabelsAndIcons()[state].description,
    // Advertisements don't open while a notice needs attention. This one is always displayed, so they could never open.
    needsAttention: false,
  })
}

// ---- The buttons for editing, publishing and deleting the item ----
// If a request gets no response, the user can check `screenToCheck`, the list that the item should have moved to or left.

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

const submitDraftButton = ({ publication, id }: SelectedItem) => {
  const reviewList = ownItemsScreenNameForState(publication, itemState.inReview)
  return actionButton(id, {
    buttonId: 'idSaveGo',
    label: Lang_txt[txt.publishAd],
    icon: 'send',
    request: () => sendRequest(publication.kind.requests.submit, () => ({ id }), { screenToCheck: reviewList }),
    onDone: () => {
      // Announcements have no list of items under review.
      if (!reviewList) return deselectItemAndGoBack()
      // The item can't be edited during the review, so deselect it.
      openScreen(reviewList, { target: 'content', delayMs: pressEffectMs, params: '' })
    },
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
      session.shortcuts = ''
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

const ownItemActions = (selected: SelectedItem): TemplateResult => {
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

// ---- The page ----

const mayUserChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccountIdAndRole()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** If the expiry date can be postponed, the button for that already contains it. */
const expiryCard = ({ end, renewable }: OwnItem) =>
  end && !renewable
    ? card(labelledValueList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: end }]))
    : nothing

const itemView = (publication: Publication, id: string, item: OwnItem) => {
  const { ownItems, createForm } = publication.kind
  const mayChange = mayUserChange(item)
  return [
    ownItems.pageTitle?.(item),
    stateNotice(item, { mayChange, canEditText: createForm !== undefined }),
    ownItems.pageContent(item, mayChange),
    expiryCard(item),
    mayChange ? ownItemActions({ publication, id, item }) : nothing,
  ]
}

export const ownItemScreen = (publication: Publication): ScreenDefinition => {
  const { kind, place } = publication
  const id = selectedItemId()
  let item: OwnItem | undefined

  return defineScreen({
    window: 'framed',
    // This page itself shows whether the last change to the item was saved. So the notice about an unconfirmed change, which
    // appears before `load` runs, needs no link to a list.
    prepare: () => removeNoticeLinks(itemStates.map(state => ownItemsScreenNameForState(publication, state))),
    menu: () => place.menu(publisherTab.own),
    retryScreen: ownItemsScreenName(publication),
    guards: [
      requireSelectedItem(publication, ...(place.acceptsNotificationParams ? [fromNotification] : [])),
      requireItemsSectionAccess(publication),
    ],
    parentScreen: () => ownItemsScreenNameForState(publication, validItemState(item)),
    load: async () => {
      item = await kind.ownItems.loadItem(id, { needsRenewable: true })
      if (!item) return showItemUnavailableAndGoBack()
      // This function only exists if the user has opened the item from a notification.
      if (item.ownerAccount !== currentAccountIdAndRole().account) mainWindow().offerOtherAccount?.()
    },
    view: () => {
      // If `navButtons` is 'states', none of the buttons is highlighted on this page.
      const currentState = place.navButtons === 'all' ? validItemState(item) : undefined
      return html`
        ${accountItemsNav(publication, { currentState })}
        ${item ? itemView(publication, id, item) : loadingMessage()}`
    },
  })
}
