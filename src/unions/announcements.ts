// Lists the union's own announcements, including unpublished ones.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { emptyState, pageHeader } from '../core/ui'
import { listOwnAnnouncementsRequest, ownNewsRow } from '../core/wire/unions'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { requireUnionScreenParams } from './navigation'
import { newsCard } from './newsCard'

const announcements = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p2-Anonnce',
  rowCodec: ownNewsRow,
  request: (offset, anchor) => sendRequest(listOwnAnnouncementsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

const emptyList = () => emptyState(Lang_txt[txt.noContentYet], 'img/svg/Advertisinguser.svg')

export default defineScreen({
  window: 'framed',
  menu: () => publisherMenu(publisherTab.announcements),
  guards: [requireUnionScreenParams('ANONNCE')],
  load: announcements.load,
  view: () => html`
    ${pageHeader(Lang_txt[txt.latestAds], { id: 'txt_top', back: goBack })}
    <div id="ANONNCE_list_div">${announcements.view(newsCard, emptyList())}</div>`,
  onFirstRender: enablePullToRefresh,
})
