// Shows the loyalty points that a staff member has earned by buying for the account.
import { html } from 'lit-html'
import './shell.css'
import { currencySymbol } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { card, heroCard, pageHeader, row } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { fetchLoyaltyPointsRequest } from '../core/wire/shell'

const emptyBalance = { conversionCap: '0', current: '0', reserved: '0', conversion: '0' }
let balance: typeof emptyBalance | undefined

/** `conversion` is a code such as "s-250". */
const conversionText = (conversion: string) => {
  if (Number(conversion) === 0) return Lang_txt[txt.noConversion]
  const [state, amount = ''] = conversion.split('-')
  // "s" means that the conversion is in progress. The amount is then a sum of money.
  if (state === 's') return html`${Lang_txt[txt.conversionInProgress]} <bdi>${amount}&nbsp;${currencySymbol()}</bdi>`
  // Any other letter, as in "p-40", means that the conversion is under review. The amount is then in points.
  return `${Lang_txt[txt.conversionUnderReview]} ${amount || 0} ${Lang_txt[txt.points]}`
}

const pointsText = (amount = '') => html`<strong>${balance && `${amount || 0} ${Lang_txt[txt.points]}`}</strong>`

export default defineScreen({
  window: 'framed',
  guards: [
    requireSectionAccess(() => loyaltyConfigCodec.read(persistent.loyaltyConfig).enabled, {
      rendersUntilSignIn: true,
    }),
  ],
  load: async () => {
    clearListCache()
    const response = await sendRequest(fetchLoyaltyPointsRequest, () => ({}), { unexpectedCodeAction: 'leaveAccount' })
    balance = response.record ?? emptyBalance
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.loyaltyPoints], { back: goBack })}
    ${heroCard(html`<p>${Lang_txt[txt.currentBalance]}</p><h1 class="points" aria-live="polite">${balance ? balance.current || 0 : '…'}</h1>`)}
    ${card(row({ leading: 'wallet', title: Lang_txt[txt.reservedBalance], trailing: pointsText(balance?.reserved) }))}
    ${card([
      row({
        leading: 'refresh',
        tone: 'violet',
        title: Lang_txt[txt.transfers],
        text: balance ? conversionText(balance.conversion) : Lang_txt[txt.verificationInProgress],
      }),
      row({
        leading: 'award',
        tone: 'orange',
        title: Lang_txt[txt.conversionCap],
        trailing: pointsText(balance?.conversionCap),
      }),
    ])}`,
})
