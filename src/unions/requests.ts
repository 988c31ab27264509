// Requests to join the union, each accepted individually.
import { html } from 'lit-html'
import { goBack, onBackKeyDown3 } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { defineScreen } from '../core/screen'
import {
  card,
  emptyState,
  errorOutcome,
  labelWithContext,
  loadingState,
  outcomeButton,
  pageHeader,
  row,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemGoneCode, successCode } from '../core/wire/responseCodes'
import { SYNDICATS_SyndicatsDL_ListWaiting, SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE } from '../core/wire/unions'
import type { ResponseOf } from '../core/wire/verb'
import { memberListTabs, requireUnionParams } from './navigation'

type Request = ResponseOf<typeof SYNDICATS_SyndicatsDL_ListWaiting>['requests'][number]

let requests: Request[] | undefined

const function_active = async (id: string) => {
  const { code, outcome } = await ask(SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE, () => ({ id }), {
    codes: [successCode, itemGoneCode],
    codeFallback: onBackKeyDown3,
    stateFallback: onBackKeyDown3,
  })
  return outcome === outcomes.done ? outcomes.done : code === itemGoneCode ? errorOutcome : outcomes.refused
}

const request = ({ id, name, city, date }: Request) =>
  card(
    [
      row({ leading: 'img/svg/user-commntes.svg', title: name, text: html`${city}<br><small>${date}</small>` }),
      outcomeButton(labelWithContext(Lang_txt[txt.accept], name), () => function_active(id), {
        id: `btn_click_${id}`,
        stateId: `afiche_action_${id}`,
        icon: 'check',
        afterOutcome: {
          [outcomes.done]: reloadScreen,
          [outcomes.refused]: reloadWithMessage,
          [errorOutcome]: () => reloadWithMessage(1000),
        },
      }),
    ],
    { id: `afichePro_${id}`, class: 'request' },
  )

const list = () => {
  if (!requests) return loadingState()
  return requests.length ? longList(requests, request) : emptyState(Lang_txt[txt.noRequests], 'img/svg/waiting.svg')
}

export default defineScreen({
  window: 'framed',
  guards: [requireUnionParams('ABONNE')],
  load: async () => {
    requests = (await ask(SYNDICATS_SyndicatsDL_ListWaiting, () => ({}), { otherCode: 'leaveAccount' })).requests
  },
  view: () => [
    memberListTabs('Waiting'),
    pageHeader(Lang_txt[txt.membershipRequests], { id: 'txt_top', back: goBack }),
    list(),
  ],
})
