// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { publisherTab } from '../core/menus'
import { letUserCheckChangeHere } from '../core/request/unconfirmedChanges'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { card, labelledValueList, loadingMessage, notice, uiText } from '../core/ui'
import { type ItemState, itemState, itemStates } from '../core/wire/items'
import { accountItemsNav } from './accountItemsNav'
import {
  hasEditScreens,
  itemScreenName,
  ownItemPage,
  ownItemsScreenName,
  ownItemsScreenNameForState,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import { ownItemActions } from './ownItemActions'
import type { OwnItem, Publication } from './publication'
import { itemStateLabelsAndIcons, validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

const texts = {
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

/** True if the current account owns the item, and the user is the item's author or an administrator. */
const mayChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccountIdAndRole()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** Returns a hint that tells users who may change the item what they can do next. */
const nextStepHint = (state: ItemState, isRefused: boolean, canEditText: boolean) => {
  const hints = localized(texts)
  if (isRefused) return canEditText ? hints.refusedHint : hints.refusedWithFixedTextHint
  if (state === itemState.draft) return hints.draftHint
  if (state === itemState.inReview && canEditText) return hints.reviewHint
  return nothing
}

/**
 * When the user goes back to a page, the shell scrolls to where they left it. A page that contains an element with this
 * id stays at the top instead.
 */
const idThatKeepsPageAtTop = 'unpublished'

/** Shows the item's state. Users who may change the item also see what they can do next. */
const stateNotice = (item: OwnItem, canEditText: boolean) => {
  const state = validItemState(item)
  if (!state) return nothing
  const isDraft = state === itemState.draft
  // Refused items become drafts again.
  const isRefused = isDraft && item.refused === true
  const hint = mayChange(item) ? nextStepHint(state, isRefused, canEditText) : nothing
  return notice(hint, isRefused ? 'red' : stateTones[state], {
    // Users must always see that a draft isn't published yet.
    id: isDraft ? idThatKeepsPageAtTop : undefined,
    title: isRefused ? uiText('refused') : itemStateLabelsAndIcons()[state].description,
    needsAttention: false,
  })
}

/** Shows the expiry date, unless the button that postpones it already does. */
const expiryCard = ({ end, renewable }: OwnItem) =>
  end && !renewable
    ? card(labelledValueList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: end }]))
    : nothing

/**
 * Removes the link from the notice that there was no response to a change. The link leads to the list where the user can
 * check the change, but the item's page itself shows whether the item was changed.
 */
const removeLinkFromUnconfirmedChangeNotice = (publication: Publication) =>
  letUserCheckChangeHere(itemStates.map(state => ownItemsScreenNameForState(publication, state)))

/** Returns the buttons that lead to the lists of the account's own items. */
const listNavigation = (publication: Publication, item: OwnItem | undefined) => {
  // Where `navButtons` is 'states', only the lists mark a button as the current one.
  const markedState = publication.place.navButtons === 'all' ? validItemState(item) : undefined
  return accountItemsNav(publication, { currentScreen: itemScreenName(publication, ownItemPage), markedState })
}

/** Returns a guard that lets the page open only if one of the account's own items is selected. */
const requireOwnItem = (publication: Publication) => {
  const opensFromNotifications = publication.opensFromNotifications !== false
  return opensFromNotifications ? requireSelectedItem(publication, 'NOTIFICATION') : requireSelectedItem(publication)
}

/** Returns the page where users see one of their account's own items, and can publish, edit or delete it. */
export const ownItemScreen = (publication: Publication): ScreenDefinition => {
  const { place } = publication
  const { ownItems } = publication.kind
  const id = selectedItemId()
  let item: OwnItem | undefined

  removeLinkFromUnconfirmedChangeNotice(publication)

  const page = (item: OwnItem) => [
    ownItems.pageTitle?.(item),
    stateNotice(item, hasEditScreens(publication)),
    ownItems.pageContent(item, mayChange(item)),
    expiryCard(item),
    mayChange(item) ? ownItemActions({ publication, id, item }) : nothing,
  ]

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    resultScreen: ownItemsScreenName(publication),
    guards: [requireOwnItem(publication), requireItemsSectionAccess(publication)],
    parentScreen: () => ownItemsScreenNameForState(publication, validItemState(item)),
    load: async () => {
      item = await ownItems.loadItem(id, 'page')
      if (!item) return showItemUnavailableAndGoBack()
      // A notification may have opened an item of another account. The shell then offers to switch accounts.
      const isFromOtherAccount = item.ownerAccount !== currentAccountIdAndRole().account
      if (isFromOtherAccount) mainWindow().offerOtherAccount?.()
    },
    view: () => html`
      ${listNavigation(publication, item)}
      ${item ? page(item) : loadingMessage()}`,
  })
}
