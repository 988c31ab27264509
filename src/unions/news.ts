// Lists news from the unions that the current account can join.
import { html, nothing } from 'lit-html'
import { currentAccount, isGuest } from '../core/account'
import { guestFooter } from '../core/guest'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { menuTab, sectionMenu } from '../core/menus'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, requireSectionAccess } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import { listUnionNewsRequest, newsRow, tradeUnionKindForAccount } from '../core/wire/unions'
import { newsCard } from './newsCard'
import { unionsHeader } from './unionsHeader'

const unionKind = tradeUnionKindForAccount(currentAccount().kind) ?? ''

const news = pagedList({
  owner: 'HomeAplication_p6',
  rowCodec: newsRow,
  request: (offset, anchor) => sendRequest(listUnionNewsRequest, () => ({ offset, anchor, kind: unionKind })),
  anchor: ({ time }) => time,
})

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasUnions === 'y')],
  load: news.load,
  view: () => html`
    ${unionsHeader('news')}
    <div id="FORUM_list_div">${news.view(item => newsCard(item), emptyState(Lang_txt[txt.noResults]))}</div>
    ${isGuest() ? guestFooter() : nothing}`,
  onFirstRender: enablePullToRefresh,
})
