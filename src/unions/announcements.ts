// What a union has announced itself, with what still waits for its publication.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import { pagedList } from '../core/lists/pagedList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { function_MENU2 } from '../core/menus'
import { ask } from '../core/request/ask'
import { screen } from '../core/screen'
import { emptyState, pageHead } from '../core/ui'
import { ownNewsRow, SYNDICATS_Anonncelist } from '../core/wire/unions'
import { newsCard } from './newsCard'
import { withHandOver } from './ways'

const announcements = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p2-Anonnce',
  row: ownNewsRow,
  request: (offset, anchor) => ask(SYNDICATS_Anonncelist, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

export default screen({
  window: 'framed',
  menu: () => function_MENU2('listAnonnce'),
  checks: [withHandOver('ANONNCE')],
  load: announcements.load,
  view: () => html`
    ${pageHead(Lang_txt[92], { id: 'txt_top', back: goBack })}
    <div id="ANONNCE_list_div">
      ${announcements.view(newsCard, emptyState(Lang_txt[470], 'img/svg/Advertisinguser.svg'))}
    </div>`,
  bind: pullToRefresh,
})
