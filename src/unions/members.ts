// Lists all members of the union.
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { pagedList } from '../core/lists/pagedList'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { avatar, card, emptyState, pageHeader, row } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { listUnionMembersRequest, memberRow } from '../core/wire/unions'
import { memberListTabs, requireUnionScreenParams } from './navigation'

const members = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p3-List',
  rowCodec: memberRow,
  request: (offset, anchor) => sendRequest(listUnionMembersRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

const memberCard = ({ id, name, place, avatar: picture }: Decoded<typeof memberRow>) =>
  card(row({ leading: avatar(picture), title: name, text: place }), { id: `afichelistx_${id}` })

export default defineScreen({
  window: 'framed',
  guards: [requireUnionScreenParams('ABONNE')],
  load: members.load,
  view: () => [
    memberListTabs('List'),
    pageHeader(Lang_txt[txt.allMembers], { id: 'txt_top1', back: goBack }),
    members.view(memberCard, emptyState(Lang_txt_G[txtG.nothingToDisplay])),
  ],
})
