// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { removeNoticeLinks } from '../core/request/unconfirmedChanges'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  button,
  buttonWithStatus,
  card,
  labelledValueList,
  loadingMessage,
  notice,
  pageFooter,
  uiText,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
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
import { publisherTab } from './publisherMenu'
import { submitButton } from './submitButton'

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

// ---- The buttons for editing and deleting the item ----
// If a request gets no response, the user can check `screenToCheck`, the list that the item should have moved to or left.

const hiddenWhileEdited = {
  fr: 'Ne sera plus visible avant la prochaine publication',
  ar: 'لن يظهر للآخرين حتى تنشره من جديد',
  en: 'Won’t be visible until you publish it again',
}

/** How long "Publish" and "Modify" show that they are done. The next screen opens a little sooner than after other changes. */
const doneDisplayMs = 400

interface SelectedItem {
  publication: Publication
  id: string
  item: OwnItem
}

const disabledEditButton = () =>
  button(html`${Lang_txt[txt.editText]}<br><small>${uiText('unavailable')}</small>`, () => {}, {
    kind: 'secondary',
    icon: 'pencil',
    disabled: true,
  })

const editButtons = ({ publication, id, item }: SelectedItem) => html`
  <div class="pair">
    ${button(Lang_txt[txt.editPhotos], () => openItemScreen(publication, 'myarticle_EditFoto', id), {
      id: 'idEditFoto',
      kind: 'secondary',
      icon: 'images',
      // Job ads that were created without photos can't have any: they show a coloured card instead.
      hidden: item.photo === '' && publication.kind.previewWithoutPhotos !== undefined,
    })}
    ${button(Lang_txt[txt.editText], () => openItemScreen(publication, 'myarticle_EditTxt', id), {
      kind: 'secondary',
      icon: 'pencil',
    })}
  </div>`

/** Only drafts can be edited, so this button first turns the item into a draft, which others no longer see. */
const editPublishedItemButton = ({ publication, id }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
  const draftList = ownItemsScreenNameForState(publication, itemState.draft)
  const returnToDraft = async () => {
    const { outcome } = await sendRequest(requests.returnToDraft, () => ({ id }), { screenToCheck: draftList })
    return outcome
  }
  return buttonWithStatus(html`${label}<br><small>${localized(hiddenWhileEdited)}</small>`, returnToDraft, {
    id: 'idModifierGo',
    stateId: 'STATE_Btn_idModifierGo',
    icon: 'pencil',
    kind: 'secondary',
    doneDisplayMs,
    afterOutcome: {
      [outcomes.done]: () => {
        // Going back then opens the list that contains the draft, and not the list that the user came from.
        session.shortcuts = ''
        openItemScreen(publication, ownItemPage, id, 0)
      },
      [outcomes.refused]: reloadScreen,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
}

const renewButton = ({ id, item }: SelectedItem, renew: NonNullable<OwnItems['renew']>) => {
  const label = html`${Lang_txt[txt.renewAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`
  // Shows the outcome for half a second longer than other buttons. Then the button shows the current expiry date.
  const reload = () => reloadScreen(500)
  return buttonWithStatus(label, async () => (await renew(id)).outcome, {
    id: 'idADDTIMEGo',
    stateId: 'STATE_Btn_idADDTIMEGo',
    icon: 'clock',
    kind: 'secondary',
    afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
  })
}

const deleteButton = ({ publication, id, item }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const listWithItem = ownItemsScreenNameForState(publication, validItemState(item))
  const deleteItem = async () => {
    const { outcome } = await sendRequest(requests.delete, () => ({ id }), { screenToCheck: listWithItem })
    // A colleague has already deleted the item.
    return outcome === outcomes.nothingToDo ? outcomes.done : outcome
  }
  return buttonWithStatus(ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd], deleteItem, {
    id: 'idDellGo',
    stateId: 'STATE_Btn_idDellGo',
    icon: 'trash',
    kind: 'danger',
    doneDisplayMs: 0,
    afterOutcome: { [outcomes.done]: deselectItemAndGoBack, [outcomes.refused]: reloadScreen },
  })
}

const ownItemActions = (selected: SelectedItem): TemplateResult => {
  const { publication, id, item } = selected
  const { ownItems, createForm } = publication.kind
  const isDraft = item.state === itemState.draft
  const editControls = createForm ? editButtons : disabledEditButton
  return html`
    <div class="own_actions">
      ${isDraft ? editControls(selected) : nothing}
      ${item.renewable && ownItems.renew ? renewButton(selected, ownItems.renew) : nothing}
      ${item.state === itemState.published ? editPublishedItemButton(selected) : nothing}
      ${deleteButton(selected)}
    </div>
    ${isDraft ? pageFooter(submitButton(publication, id, Lang_txt[txt.publishAd], { doneDisplayMs })) : nothing}`
}

// ---- The page ----

const mayUserChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccountIdAndRole()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** If the item can be renewed, the button for that already contains its expiry date. */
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
