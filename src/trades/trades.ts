// Lists trades, such as plumbing, in which somebody offers services in the user's city.
import { html, nothing } from 'lit-html'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { badge, emptyState, type ImageUrl, loadingMessage, pageHeader, tile, tileGrid } from '../core/ui'
import { tradeRights } from '../core/wire/rights'
import { listTradesRequest, selectedTradeCodec, selectedTradeKind } from '../core/wire/trades'
import type { ResponseOf } from '../core/wire/verb'

const isSectionOpen = () => persistent.hasTrades
const hasTradesRight = () => hasAnyRight(tradeRights.enter)

type Response = ResponseOf<typeof listTradesRequest>
let response: Response | undefined

const openTrade = (name: string, id: string, choices: Response['choices']): void => {
  const params = selectedTradeCodec.write({ kind: selectedTradeKind, trade: { name, id }, choices })
  openScreen('HomeAplication_p3-BricolageService', { target: 'content', delayMs: pressEffectMs, params })
}

const tradeTiles = () => {
  if (!response) return loadingMessage()
  const { trades, choices } = response
  // If the account no longer has this section, show no services. This can happen when the app reopens the last screen.
  const tradesWithPeople = isSectionOpen() ? trades.filter(({ people }) => people > 0) : []
  if (!tradesWithPeople.length) return emptyState(Lang_txt[txt.noServices], 'img/plus/bricolage1.svg')
  return tileGrid(
    tradesWithPeople.map(({ id, name, picture, people }) =>
      tile({
        id: `aficheCategories_${id}`,
        icon: picture as ImageUrl,
        label: html`${name}${badge(people)}`,
        onTap: () => openTrade(name, id, choices),
      }),
    ),
    { id: 'Gistion_Service_list' },
  )
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(isSectionOpen)],
  load: async () => {
    if (hasTradesRight()) response = await sendRequest(listTradesRequest, () => ({ city: persistent.city }))
  },
  view: () => {
    if (!hasTradesRight()) return nothing
    return html`
      ${pageHeader(Lang_txt[txt.services], { id: 'Gistion_Service_list__titel', back: goBack })}
      ${tradeTiles()}`
  },
})

// Exported under the name that the platform's documentation uses.
export { openTrade as fonction_goto }
