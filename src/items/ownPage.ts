// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { removeNoticeLinks } from '../core/request/unconfirmedChanges'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { card, labelledValueList, loadingMessage, notice, uiText } from '../core/ui'
import { itemState, itemStates } from '../core/wire/items'
import { fromNotification, requireItemsSectionAccess, requireSelectedItem } from './access'
import { accountItemsNav } from './accountItemsNav'
import { ownItemsScreenName, ownItemsScreenNameForState, selectedItemId } from './navigation'
import { ownItemActions } from './ownItemActions'
import type { OwnItem, Publication } from './publication'
import { itemStateLabelsAndIcons, validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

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
      requireSelectedItem(publication, ...(place.opensFromNotifications ? [fromNotification] : [])),
      requireItemsSectionAccess(publication),
    ],
    parentScreen: () => ownItemsScreenNameForState(publication, validItemState(item)),
    load: async () => {
      item = await kind.ownItems.loadItem(id, 'page')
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
