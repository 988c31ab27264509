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
import { listOwnAnnouncementsRequest, type NewsRow, ownNewsRow } from '../core/wire/unions'
import { selectedItemId } from '../items/navigation'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { openUnionScreen, requireUnionScreenParams } from './navigation'
import { newsCard } from './newsCard'

const announcements = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p2-Anonnce',
  rowCodec: ownNewsRow,
  request: (offset, anchor) => sendRequest(listOwnAnnouncementsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
  isLastOpened: ({ id }) => id === selectedItemId(),
})

const announcementCard = (news: NewsRow) =>
  newsCard(news, () => openUnionScreen('HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche', 'ANONNCE', news.id))

const emptyList = () => emptyState(Lang_txt[txt.noContentYet], 'img/svg/Advertisinguser.svg')

export default defineScreen({
  window: 'framed',
  menu: () => publisherMenu(publisherTab.announcements),
  // This screen also opens without parameters, because leaving the page of a deleted announcement clears them.
  guards: [requireUnionScreenParams('ANONNCE', '')],
  load: announcements.load,
  view: () => html`
    ${pageHeader(Lang_txt[txt.latestAds], { id: 'txt_top', back: goBack })}
    <div id="ANONNCE_list_div">${announcements.view(announcementCard, emptyList())}</div>`,
  onFirstRender: enablePullToRefresh,
})
