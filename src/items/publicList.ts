// The public list of items, loaded page by page.
import { html, nothing } from 'lit-html'
import './items.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { emptyState, notice, pageHeader, tapHandlerWithPressEffect } from '../core/ui'
import { accountItemsNav } from './accountItemsNav'
import { isSectionSuspended, openItemScreen, requireItemsSectionAccess, suspendedSectionScreen } from './navigation'
import type { CompletePublication, ItemsPage } from './publication'
import { publisherTab } from './publisherMenu'

export const publicItemListScreen = (publication: CompletePublication): ScreenDefinition => {
  const { kind, place } = publication
  if (place.suspensionMessageReplaces === 'publicList' && isSectionSuspended(publication))
    return suspendedSectionScreen(publication)
  const { title, rowCodec, requestPage, anchor, card } = kind.publicItems
  const isAllowed = () => !place.requiredRight || hasAnyRight(place.requiredRight)

  /** Undefined if the list comes from the cache. The navigation then shows no counts, because they may be outdated. */
  let firstPage: ItemsPage | undefined
  const items = pagedList({
    owner: place.homeScreen,
    rowCodec,
    anchor,
    request: async (offset, anchor) => {
      if (!isAllowed()) return { rows: [] }
      const page = await requestPage(offset, anchor, place)
      if (offset === 'n') firstPage = page // "n" stands for the first page.
      return firstPage?.isBlocked ? { rows: [] } : page
    },
  })

  const itemButton = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${tapHandlerWithPressEffect(() => openItemScreen(publication, 'afiche', item.id))}>
      ${card(item)}
    </button>`

  const emptyList = () => {
    if (firstPage?.isBlocked) return notice(Lang_txt[txt.temporarilyBlocked], 'orange')
    return isAllowed() ? emptyState(Lang_txt[txt.noResults], kind.picture) : nothing
  }

  /** If `navButtons` is 'states', the tab bar already leads to the account's own items. */
  const navigation = () => {
    if (isGuest() || place.navButtons === 'states') return nothing
    const counts = firstPage?.isBlocked ? {} : firstPage?.counts
    return accountItemsNav(publication, { isPublicList: true, counts })
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [requireItemsSectionAccess(publication)],
    load: items.load,
    view: () => html`
      ${pageHeader((place.listTitle ?? title)(), { id: 'txt_t4', back: goBack })}
      ${navigation()}
      <div id="${kind.code}_list_div">${items.view(itemButton, emptyList())}</div>`,
    onFirstRender: enablePullToRefresh,
  })
}
