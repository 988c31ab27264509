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

/** Returns a count from the servers, or "…" while the counts are loading. */
const countOrPlaceholder = (name: CountName) => (counts ? counts[name] || '0' : '…')

/** Shows one of the counts from the servers, such as the number of users, in large digits. */
const renderCount = (elementId: string, name: CountName) =>
  html`<strong id=${elementId} class="figure">${countOrPlaceholder(name)}</strong>`

const accountKinds = [
  'fournisseur',
  'bonne_occasion',
  'dentiste',
  'laboratoire_dentaire',
  'orthodontiste',
  'chirurgien_dentiste',
] as const

/** Returns a row for each kind of account, with its picture, its name from `langCC`, and the number of such accounts. */
const accountKindRows = () =>
  accountKinds.map((kind, index) => {
    const countId = `txt_v_2_${index + 1}`
    return row({
      leading: `photo/typeboutique/${kind}.webp` as ImageUrl,
      title: accountKindNames[kind],
      trailing: renderCount(countId, kind),
    })
  })

interface RequestsRow {
  icon: IconName
  title: string
  count: CountName
  countId: string
}

/** Returns a row with the number of requests that the director has to answer. Its icon is orange if there are any. */
const requestsRow = ({ icon, title, count, countId }: RequestsRow) => {
  const hasRequests = Number(counts?.[count]) > 0
  return row({ leading: icon, tone: hasRequests ? 'orange' : 'grey', title, trailing: renderCount(countId, count) })
}

export default defineScreen({
  window: 'framed',
  load: async () => {
    // Only the director may see the statistics. If the servers refuse the request, the app logs the user out of the account.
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
      requestsRow({
        icon: 'user-check',
        title: Lang_txt[txt.activationRequests],
        count: 'activations',
        countId: 'txt_v_5',
      }),
      requestsRow({ icon: 'megaphone', title: Lang_txt[txt.publicationRequests], count: 'ads', countId: 'txt_v_6' }),
    ])}`,
})
