// The public list of items, loaded page by page.
import { html, nothing } from 'lit-html'
import './items.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { publisherTab } from '../core/menus'
import { notAllowedState } from '../core/notAllowedState'
import { hasAnyRight, permissions } from '../core/rights'
import { defineScreen } from '../core/screen'
import { button, emptyState, notice, pageHeader, showPressedThen } from '../core/ui'
import { openItemScreen, requireItemsEnabled, selectedItemId } from './navigation'
import { ownItemsNav } from './ownItemsNav'
import type { ItemsPage, Kind, Publication } from './publication'
import { isSectionSuspended, suspendedSectionScreen } from './suspended'

export const allItemsScreen = (of: Publication) => {
  const { kind, place, right } = of
  const admits = () => !right || hasAnyRight(permissions(), right)
  const suspended = suspendedSectionScreen(of, 'all')
  if (suspended) return suspended
  const { title, row, request, anchor, card } = kind.all as NonNullable<Kind['all']>

  let first: ItemsPage<unknown> | undefined
  const items = pagedList<{ id: string }>({
    owner: place.home,
    rowCodec: row,
    anchor,
    isLastOpened: ({ id }) => id === selectedItemId(),
    request: async (offset, time) => {
      if (!admits()) return { rows: [] }
      const page = await request(offset, time, place)
      if (offset === 'n') first = page
      return first?.blocked ? { rows: [] } : page
    },
  })

  const entry = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${showPressedThen(() => openItemScreen(of, 'afiche', { id: item.id }))}>
      ${card(item)}
    </button>`

  const empty = () => {
    if (first?.blocked) return notice(Lang_txt[txt.temporarilyBlocked], 'orange')
    if (!admits()) return notAllowedState()
    // Where `around` is 'all', the navigation above the list already has a button for a new item.
    const begins = place.around === 'states' && !isGuest()
    const add = () => openItemScreen(of, 'add', { id: 'new' })
    return emptyState(
      Lang_txt[txt.noResults],
      kind.picture,
      begins ? button(Lang_txt[txt.newAd], add, { kind: 'secondary', icon: 'plus' }) : undefined,
    )
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [requireItemsEnabled(of)],
    load: items.load,
    view: () => html`
      ${pageHeader((of.heading ?? title)(), { id: 'txt_t4', back: goBack })}
      ${isGuest() || place.around === 'states' ? nothing : ownItemsNav(of, { here: place.home, counts: first?.blocked ? {} : first?.counts })}
      <div id="${kind.word}_list_div">${items.view(entry, empty())}</div>`,
    onFirstRender: () => {
      if (!isSectionSuspended(of)) pullToRefresh()
    },
  })
}
