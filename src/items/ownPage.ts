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
import { type ItemState, itemStates } from '../core/wire/items'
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

/** Undefined for a state that the app doesn't know. */
const stateOf = (item?: OwnItem) => itemStates.find(state => state === item?.state)

/** True for the item's author and the administrator, while they work in the account that the item belongs to. */
const mayChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccess()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** Says what users who may change the item can do next. */
const nextStepHint = (state: ItemState, isRefused: boolean, canEditText: boolean) => {
  const hints = localized(texts)
  if (isRefused) return canEditText ? hints.refusedHint : hints.refusedWithFixedTextHint
  if (state === 'e') return hints.draftHint
  if (state === 'n' && canEditText) return hints.reviewHint
  return nothing
}

const stateNotice = (item: OwnItem, canEditText: boolean) => {
  const state = stateOf(item)
  if (!state) return nothing
  const isRefused = state === 'e' && item.refused === true
  const hint = mayChange(item) ? nextStepHint(state, isRefused, canEditText) : nothing
  return notice(hint, isRefused ? 'red' : stateTones[state], {
    id: state === 'e' ? 'unpublished' : undefined,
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

/** For outcomes that are already handled by opening a screen: until it opens, the button doesn't react again. */
const stayBusy = () => {}

export const ownItemScreen = (publication: Publication) => {
  const { kind, place } = publication
  const { verbs, ownItems } = kind
  const id = selectedItemId()
  let item: OwnItem | undefined

  const listScreenOf = (state?: ItemState) =>
    state && ownItems.loadList ? itemScreenName(publication, `myarticle_${state}`) : undefined
  removeScreensToCheck(itemStates.map(listScreenOf))

  // ---- The actions ----

  const actionButton = ({ id: buttonId, label, request, onOutcome, ...style }: ActionButton) => {
    const runAction = async () => {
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

  const leaveAfterPublishing = () => {
    session.screenParams = ''
    if (ownItems.loadList) openItemScreen(publication, 'myarticle_n')
    else leaveItem()
  }

  const publishButton = () =>
    actionButton({
      id: 'idSaveGo',
      label: Lang_txt[txt.publishAd],
      icon: 'send',
      request: () => ask(verbs.Article_addFin, () => ({ id }), { screenToCheck: listScreenOf('n') }),
      onOutcome: { [outcomes.done]: leaveAfterPublishing, [outcomes.nothingToDo]: leaveUnavailableItem },
    })

  const deleteButton = () =>
    actionButton({
      id: 'idDellGo',
      label: ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd],
      icon: 'trash',
      kind: 'danger',
      request: () => ask(verbs.myarticle_Dell, () => ({ id }), { screenToCheck: listScreenOf(stateOf(item)) }),
      onOutcome: { [outcomes.done]: leaveItem, [outcomes.nothingToDo]: leaveItem },
    })

  const reopenAsDraft = () => {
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

  const postponeExpiryButton = ({ renewable, end }: OwnItem) => {
    const { postponeExpiry } = ownItems
    if (!renewable || !postponeExpiry) return nothing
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

  const actions = (item: OwnItem) => {
    const isDraft = item.state === 'e'
    const isPublished = item.state === 'y'
    return html`
      <div class="own_actions">
        ${isDraft ? (ownItems.editButtonsReplacement?.() ?? editButtons(item)) : nothing}
        ${postponeExpiryButton(item)} ${isPublished ? unpublishButton() : nothing} ${deleteButton()}
      </div>
      ${isDraft ? pageFooter(publishButton()) : nothing}`
  }

  // ---- The page ----

  /** Where the expiry date can be postponed, the button for that shows the date. */
  const expiryCard = ({ end, renewable }: OwnItem) =>
    end && !renewable ? card(factList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: end }])) : nothing

  const page = (item: OwnItem) => [
    ownItems.pageTitle?.(item),
    stateNotice(item, hasEditScreens(publication)),
    ownItems.pageContent(item, mayChange(item)),
    expiryCard(item),
    mayChange(item) ? actions(item) : nothing,
  ]

  /** The state to mark in the navigation. With `navButtons: 'states'`, its buttons only link to lists: none is marked. */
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
      else if (item.ownerAccount !== currentAccess().account) shell().offerOtherAccount?.()
    },
    view: () => html`
      ${ownItemsNav(publication, { currentScreen: itemScreenName(publication, 'myarticle_afiche'), markedState: markedState() })}
      ${item ? page(item) : loadingState()}`,
  })
}
