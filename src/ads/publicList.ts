// The list of all published ads, loaded page by page.
import { html, nothing } from 'lit-html'
import '../items/items.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { emptyState, notice, pageHeader, tapHandlerWithPressEffect } from '../core/ui'
import { type AdRow, adRowByKind, type jobAdRequests } from '../core/wire/ads'
import type { ResponseOf } from '../core/wire/verb'
import {
  isSectionSuspended,
  openItemScreen,
  requireItemsSectionAccess,
  suspendedSectionScreen,
} from '../items/navigation'
import { ownItemsNav } from '../items/ownItemsNav'
import { publisherTab } from '../items/publisherMenu'
import type { AdPublication } from './adPublication'

export const publicAdListScreen = (publication: AdPublication): ScreenDefinition => {
  const { kind, place } = publication
  const { isForAdvertisers, requiredRight } = place
  if (isForAdvertisers && isSectionSuspended(publication)) return suspendedSectionScreen(publication)
  const isAllowed = () => !requiredRight || hasAnyRight(requiredRight)

  /** From the first page. Undefined if the list comes from the cache: the navigation then shows no counts, which may be outdated. */
  let summary: ResponseOf<typeof jobAdRequests.list>['summary'] | undefined
  const isBlocked = () => summary !== undefined && (summary.sectionBlocked || summary.userBlocked)

  const ads = pagedList({
    owner: place.homeScreen,
    rowCodec: adRowByKind[kind.code],
    anchor: ({ time }) => time,
    request: async (offset, anchor) => {
      if (!isAllowed()) return { rows: [] }
      // Only the requests of advertisers contain this setting.
      const autoDelete = isForAdvertisers ? kind.settings().autoDelete : undefined
      const page = await sendRequest(kind.requests.list, () => ({ offset, anchor, autoDelete }))
      if (offset === 'n') summary = page.summary // "n" stands for the first page.
      return isBlocked() ? { rows: [] } : page
    },
  })

  const adButton = (ad: AdRow) => html`
    <button type="button" id="afiche_${ad.id}" class="item_tap"
      @click=${tapHandlerWithPressEffect(() => openItemScreen(publication, 'afiche', ad.id))}>
      ${kind.publicCard(ad)}
    </button>`

  const emptyList = () => {
    if (isBlocked()) return notice(Lang_txt[txt.temporarilyBlocked], 'orange')
    return isAllowed() ? emptyState(Lang_txt[txt.noResults], kind.picture) : nothing
  }

  /** The tab bar of advertisers already leads to their own ads. */
  const navigation = () => {
    if (isGuest() || isForAdvertisers) return nothing
    return ownItemsNav(publication, { isPublicList: true, counts: isBlocked() ? {} : summary })
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [requireItemsSectionAccess(publication)],
    load: ads.load,
    view: () => html`
      ${pageHeader(isForAdvertisers ? Lang_txt[txt.latestAds] : kind.title(), { id: 'txt_t4', back: goBack })}
      ${navigation()}
      <div id="${kind.code}_list_div">${ads.view(adButton, emptyList())}</div>`,
    onFirstRender: enablePullToRefresh,
  })
}
