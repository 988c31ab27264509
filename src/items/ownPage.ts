// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { publisherTab } from '../core/account/publisherMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { removeNoticeLinks } from '../core/request/unconfirmedChanges'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { card, labelledValueList, loadingMessage } from '../core/ui'
import { itemStates } from '../core/wire/items'
import { accountItemsNav } from './accountItemsNav'
import { fromNotification, requireItemsSectionAccess, requireSelectedItem } from './guards'
import { ownItemsScreenName, ownItemsScreenNameForState, selectedItemId } from './navigation'
import { ownItemActions } from './ownItemActions'
import type { OwnItem } from './ownItems'
import type { Publication } from './publication'
import { stateNotice } from './stateNotice'
import { validItemState } from './states'
import { showItemUnavailableAndGoBack } from './unavailableItem'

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

  // This page itself shows whether the last change to the item was saved. So the notice about an unconfirmed change, which
  // appears before `load` runs, needs no link to a list.
  removeNoticeLinks(itemStates.map(state => ownItemsScreenNameForState(publication, state)))
  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    resultScreen: ownItemsScreenName(publication),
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
