// Finds a member of the union by name.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { nameSearchFieldAndResults } from '../core/lists/nameSearch'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { avatar, card, iconButton, pageHeader, row } from '../core/ui'
import { openAlert } from '../core/ui/popup'
import { type FoundMember, searchUnionMembersRequest } from '../core/wire/unions'
import { memberListTabs, requireUnionScreenParams } from './navigation'

const memberCard = ({ id, name, phone, place, date, avatar: picture }: FoundMember) =>
  card(
    row({
      leading: avatar(picture),
      title: name,
      text: html`<bdi>${phone}</bdi><br>${place}<br><small>${date}</small>`,
      trailing: iconButton('info', `N° ${id}`, () => openAlert(id)),
    }),
    { id: `afichePro_${id}` },
  )

const members = nameSearchFieldAndResults({
  request: async text => (await sendRequest(searchUnionMembersRequest, () => ({ text }))).members,
  card: memberCard,
})

export default defineScreen({
  window: 'framed',
  guards: [requireUnionScreenParams('ABONNE')],
  view: () => html`
    ${memberListTabs('Abonne')}
    ${pageHeader(Lang_txt_G[txtG.searchByName], { id: 'txt_top', back: goBack, actions: members.statusIcon() })}
    ${members.view(Lang_txt[txt.memberName])}`,
})
