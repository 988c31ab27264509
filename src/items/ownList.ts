// The lists of the account's own items: drafts, items under review, and published items.
import { html } from 'lit-html'
import './items.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { card, emptyState, loadingMessage, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { type ItemState, itemState } from '../core/wire/items'
import {
  isSectionSuspended,
  openOwnItem,
  openOwnItemList,
  requireItemsSectionAccess,
  suspendedSectionScreen,
} from './navigation'
import { itemStateLabelsAndIcons, ownItemsNav } from './ownItemsNav'
import type { CompletePublication, Publication } from './publication'
import { publisherTab } from './publisherMenu'

export const ownListScreen = (publication: CompletePublication, state: ItemState): ScreenDefinition => {
  const { kind, place } = publication
  if (place.saysIfSuspended && isSectionSuspended(publication)) return suspendedSectionScreen(publication)
  let items: { id: string }[] | undefined

  const itemButton = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${tapHandlerWithPressEffect(() => openOwnItem(publication, item.id))}>
      ${kind.ownListCard(item)}
    </button>`

  const list = () => {
    if (!items) return loadingMessage()
    return items.length ? cardList(items, itemButton) : emptyState(Lang_txt[txt.noResults])
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    guards: [requireItemsSectionAccess(publication)],
    load: async () => {
      items = await kind.loadOwnList(state)
    },
    view: () => html`
      ${ownItemsNav(publication, { currentState: state })}
      ${pageHeader(itemStateLabelsAndIcons()[state].description, { id: 'txt_t4' })}
      <div id="${kind.code}_list_div" class="own_list">${list()}</div>`,
    onFirstRender: enablePullToRefresh,
  })
}

/** The tab for own ads opens this screen, which leads to the lists. */
export const ownItemsOverviewScreen = (publication: Publication): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(publisherTab.own),
    guards: [requireItemsSectionAccess(publication)],
    view: () => {
      const listRow = (state: ItemState) => {
        const { icon, label, description } = itemStateLabelsAndIcons()[state]
        return row({ leading: icon, title: label, text: description, onTap: () => openOwnItemList(publication, state) })
      }
      return html`
        ${pageHeader(Lang_txt[txt.ownAds], { id: 'txt_t4' })}
        ${card([itemState.published, itemState.inReview, itemState.draft].map(listRow))}`
    },
    onFirstRender: enablePullToRefresh,
  })
