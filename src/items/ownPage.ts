// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { currentAccess } from '../core/account'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { publisherTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { removeScreensToCheck } from '../core/request/unanswered'
import { defineScreen } from '../core/screen'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  button,
  card,
  factList,
  type IconName,
  loadingState,
  notice,
  outcomeButton,
  pageFooter,
  uiText,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { type ItemState, itemState, itemStates } from '../core/wire/items'
import {
  hasEditScreens,
  itemScreenName,
  leaveItem,
  openItemScreen,
  ownListScreenName,
  requireItem,
  requireItemsEnabled,
  selectedItemId,
} from './navigation'
import { ownItemsNav } from './ownItemsNav'
import type { OwnItem, Publication } from './publication'
import { publicationStates } from './states'
import { leaveUnavailableItem } from './unavailableItem'

const texts = {
  fr: {
    draftHint: 'Personne d’autre ne le voit avant sa publication.',
    refusedHint: 'Corrigez, puis publiez de nouveau.',
    reviewHint: 'Modification possible après l’examen.',
    refusedWithFixedTextHint:
      'Le texte ne peut pas être modifié dans l’application. Changez les photos et publiez de nouveau, ou supprimez l’annonce.',
    hiddenWhileEdited: 'Ne sera plus visible avant la prochaine publication',
  },
  ar: {
    draftHint: 'لن يراه الآخرون قبل أن تنشره.',
    refusedHint: 'صحّحه ثم انشره من جديد.',
    reviewHint: 'ستتمكن من تعديله بعد المراجعة.',
    refusedWithFixedTextHint: 'لا يمكن تعديل نصه في التطبيق. غيّر صوره وانشره من جديد، أو احذفه.',
    hiddenWhileEdited: 'لن يظهر للآخرين حتى تنشره من جديد',
  },
  en: {
    draftHint: 'Nobody else sees this until you publish it.',
    refusedHint: 'Correct it, then publish it again.',
    reviewHint: 'You can change it once the review is over.',
    refusedWithFixedTextHint:
      'Its text can’t be changed in the app. Change its photos and publish it again, or delete it.',
    hiddenWhileEdited: 'Won’t be visible until you publish it again',
  },
}

const stateTones = { e: 'orange', n: 'teal', y: 'green' } as const

/** Returns the item's state, or undefined if the item isn't loaded or has a state that the app doesn't know. */
const stateOf = (item?: OwnItem) => itemStates.find(state => state === item?.state)

/** True if the current account owns the item, and the user is the item's author or an administrator. */
const mayChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccess()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** Says what users who may change the item can do next. */
const nextStepHint = (state: ItemState, isRefused: boolean, canEditText: boolean) => {
  const hints = localized(texts)
  if (isRefused) return canEditText ? hints.refusedHint : hints.refusedWithFixedTextHint
  if (state === itemState.draft) return hints.draftHint
  if (state === itemState.inReview && canEditText) return hints.reviewHint
  return nothing
}

/** Shows the item's state. Users who may change the item also read what they can do next. */
const stateNotice = (item: OwnItem, canEditText: boolean) => {
  const state = stateOf(item)
  if (!state) return nothing
  const isDraft = state === itemState.draft
  // Refused items become drafts again.
  const isRefused = isDraft && item.refused === true
  const hint = mayChange(item) ? nextStepHint(state, isRefused, canEditText) : nothing
  return notice(hint, isRefused ? 'red' : stateTones[state], {
    // The shell doesn't restore the scroll position if there is an element with this id, so that the notice is visible.
    id: isDraft ? 'unpublished' : undefined,
    title: isRefused ? uiText('refused') : publicationStates()[state].title,
    needsAttention: false,
  })
}

interface ActionButton {
  id: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  /** What to do as soon as the server has responded. Refusals without an entry reload the page. */
  onOutcome: Partial<Record<WriteOutcome, () => unknown>>
}

/** Follows an outcome that has already opened another screen. The button stays busy, so nobody taps it meanwhile. */
const stayBusy = () => {}

/** The page where users see one of their account's own items, and can publish, edit or delete it. */
export const ownItemScreen = (publication: Publication) => {
  const { kind, place } = publication
  const { verbs, ownItems } = kind
  const id = selectedItemId()
  let item: OwnItem | undefined

  /** The list of the items in this state. Undefined if the kind has no such lists. */
  const listScreenOf = (state?: ItemState) =>
    state && ownItems.loadList ? itemScreenName(publication, `myarticle_${state}`) : undefined
  // This page shows whether an earlier change was saved, so the user needn't check these lists.
  removeScreensToCheck(itemStates.map(listScreenOf))

  // ---- The actions ----

  /** A button that sends a request to change the item, and then calls the function for its outcome. */
  const actionButton = ({ id: buttonId, label, request, onOutcome, ...style }: ActionButton) => {
    const runAction = async () => {
      // Without a selected item, do nothing. Returning undefined makes the button ready again.
      if (!id) return
      const { outcome } = await request()
      onOutcome[outcome]?.()
      return outcome
    }
    return outcomeButton(label, runAction, {
      id: buttonId,
      stateId: `STATE_Btn_${buttonId}`,
      afterOutcome: {
        [outcomes.refused]: reloadWithMessage,
        [outcomes.nothingToDo]: reloadScreen,
        ...Object.fromEntries(Object.keys(onOutcome).map(outcome => [outcome, stayBusy])),
      },
      ...style,
    })
  }

  /** Opens the list that now contains the item, or goes back if the kind has no such list. */
  const leaveAfterPublishing = () => {
    session.screenParams = ''
    if (ownItems.loadList) openItemScreen(publication, 'myarticle_n')
    else leaveItem()
  }

  /** Submits a draft. It is published after a review. */
  const publishButton = () =>
    actionButton({
      id: 'idSaveGo',
      label: Lang_txt[txt.publishAd],
      icon: 'send',
      request: () => ask(verbs.Article_addFin, () => ({ id }), { screenToCheck: listScreenOf('n') }),
      onOutcome: { [outcomes.done]: leaveAfterPublishing, [outcomes.nothingToDo]: leaveUnavailableItem },
    })

  /** Deletes the item, and then goes back. */
  const deleteButton = () =>
    actionButton({
      id: 'idDellGo',
      label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
      icon: 'trash',
      kind: 'danger',
      request: () => ask(verbs.myarticle_Dell, () => ({ id }), { screenToCheck: listScreenOf(stateOf(item)) }),
      // There is nothing to do if a colleague has already deleted the item.
      onOutcome: { [outcomes.done]: leaveItem, [outcomes.nothingToDo]: leaveItem },
    })

  const reopenAsDraft = () => {
    // The list that the user came from no longer contains the item. Going back opens the drafts instead.
    session.returnScreen = ''
    openItemScreen(publication, 'myarticle_afiche', { id })
  }

  /** Turns a published item into a draft again, so that it can be edited. */
  const unpublishButton = () => {
    const label = ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd]
    return actionButton({
      id: 'idModifierGo',
      label: html`${label}<br><small>${localized(texts).hiddenWhileEdited}</small>`,
      icon: 'pencil',
      kind: 'secondary',
      request: () => ask(verbs.myarticle_Modifier, () => ({ id }), { screenToCheck: listScreenOf('e') }),
      onOutcome: { [outcomes.done]: reopenAsDraft },
    })
  }

  /** Keeps the item published for longer. Shows the current expiry date. */
  const postponeExpiryButton = ({ renewable, end }: OwnItem) => {
    const { postponeExpiry } = ownItems
    if (!renewable || !postponeExpiry) return nothing
    // After any outcome, show the current date. Reload later, so that the user can see the outcome on the button.
    const reload = () => reloadScreen(1000)
    return actionButton({
      id: 'idADDTIMEGo',
      label: html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${end}</span></small>`,
      icon: 'clock',
      kind: 'secondary',
      request: () => postponeExpiry(id),
      onOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
    })
  }

  /** Opens the screens where the photos and the text of a draft are edited. */
  const editButtons = ({ photo }: OwnItem) => {
    // Where photos are optional, an item that was created without any can't get them later.
    const canHavePhotos = photo !== '' || kind.previewWithoutPhotos === undefined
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

  /** The buttons for what the user can do with the item in its current state. */
  const actions = (item: OwnItem) => {
    const isDraft = item.state === itemState.draft
    const isPublished = item.state === itemState.published
    return html`
      <div class="own_actions">
        ${isDraft ? (ownItems.editButtonsReplacement?.() ?? editButtons(item)) : nothing}
        ${postponeExpiryButton(item)} ${isPublished ? unpublishButton() : nothing} ${deleteButton()}
      </div>
      ${isDraft ? pageFooter(publishButton()) : nothing}`
  }

  // ---- The page ----

  /** Shows the expiry date, unless the button that postpones it already does. */
  const expiryCard = ({ end, renewable }: OwnItem) =>
    end && !renewable ? card(factList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: end }])) : nothing

  const page = (item: OwnItem) => [
    ownItems.pageTitle?.(item),
    stateNotice(item, hasEditScreens(publication)),
    ownItems.pageContent(item, mayChange(item)),
    expiryCard(item),
    mayChange(item) ? actions(item) : nothing,
  ]

  /**
   * The state to mark in the navigation. With `navButtons: 'states'`, its buttons only link to lists: none is marked.
   */
  const markedState = () => (place.navButtons === 'all' ? stateOf(item) : undefined)

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    resultScreen: ownListScreenName(publication),
    guards: [
      publication.opensFromNotifications === false
        ? requireItem(publication)
        : requireItem(publication, 'NOTIFICATION'),
      requireItemsEnabled(publication),
    ],
    parentScreen: () => listScreenOf(stateOf(item)),
    load: async () => {
      item = await ownItems.loadItem(id, 'page')
      if (!item) await leaveUnavailableItem()
      // A notification may have opened an item of another account. The shell then offers to switch accounts.
      else if (item.ownerAccount !== currentAccess().account) shell().offerOtherAccount?.()
    },
    view: () => html`
      ${ownItemsNav(publication, { currentScreen: itemScreenName(publication, 'myarticle_afiche'), markedState: markedState() })}
      ${item ? page(item) : loadingState()}`,
  })
}
