// The director's home screen: how many users and accounts there are, and how many requests are waiting.
import { html } from 'lit-html'
import './director.css'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { card, heroCard, type IconName, type ImageUrl, pageHeader, row } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { countsCodec, fetchPlatformStatisticsRequest } from '../core/wire/director'

type Counts = Decoded<typeof countsCodec>
type CountName = keyof Counts

let counts: Counts | undefined

const renderCount = (elementId: string, name: CountName) =>
  html`<strong id=${elementId} class="figure">${counts ? counts[name] || '0' : '…'}</strong>`

const accountKinds = [
  'fournisseur',
  'bonne_occasion',
  'dentiste',
  'laboratoire_dentaire',
  'orthodontiste',
  'chirurgien_dentiste',
] as const

const accountKindRows = () =>
  accountKinds.map((kind, index) =>
    row({
      leading: `photo/typeboutique/${kind}.webp` as ImageUrl,
      title: accountKindNames[kind],
      trailing: renderCount(`txt_v_2_${index + 1}`, kind),
    }),
  )

const requestsRow = (icon: IconName, title: string, countId: string, name: CountName) => {
  const hasRequests = Number(counts?.[name]) > 0
  return row({ leading: icon, tone: hasRequests ? 'orange' : 'grey', title, trailing: renderCount(countId, name) })
}

export default defineScreen({
  window: 'framed',
  load: async () => {
    // Only the director may see the statistics.
    const response = await sendRequest(fetchPlatformStatisticsRequest, () => ({}), {
      unexpectedCodeAction: 'leaveAccount',
    })
    // If the response contains no counts, display each count as 0.
    counts = response.counts ?? countsCodec.read('')
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.managementAndStatistics], { id: 'txt_p_0' })}
    ${heroCard(html`<p id="txt_p_1">${Lang_txt[txt.userCount]}</p>${renderCount('txt_v_1', 'users')}`)}
    ${card([html`<h2 id="txt_p_2">${Lang_txt[txt.accountCount]}</h2>`, accountKindRows()], { class: 'account_kinds' })}
    ${card([
      requestsRow('user-check', Lang_txt[txt.activationRequests], 'txt_v_5', 'activations'),
      requestsRow('megaphone', Lang_txt[txt.publicationRequests], 'txt_v_6', 'ads'),
    ])}`,
})
