// Who repairs what: the trades of the person's city.
import { html, nothing } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen } from '../core/navigation'
import { notAllowedState } from '../core/notAllowedState'
import { ask } from '../core/request/ask'
import { hasAnyRight, permissions } from '../core/rights'
import { defineScreen, requireSectionAccess } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { badge, emptyState, type ImageUrl, loadingState, pageHeader, tile, tileGrid } from '../core/ui'
import { tradeRights } from '../core/wire/rights'
import { BRICOLAGE_list } from '../core/wire/trades'
import type { ResponseOf } from '../core/wire/verb'
import { pickedTradeCodec, screenParamKind } from './screenParams'

const isOffered = () => persistent.hasTrades === 'y'
const allowed = () => hasAnyRight(permissions(), tradeRights.enter)

let reply: ResponseOf<typeof BRICOLAGE_list> | undefined

const fonction_goto = (name: string, id: string, choices: string) => {
  session.screenParams = pickedTradeCodec.write({ kind: screenParamKind, trade: { name, id }, choices })
  openScreen('HomeAplication_p3-BricolageService', { target: 'content', delayMs: 400 })
}

const list = () => {
  if (!allowed()) return notAllowedState()
  if (!reply) return loadingState()
  const { trades, choices } = reply
  const open = isOffered() ? trades.filter(({ people }) => people > 0) : []
  if (!open.length) return emptyState(Lang_txt[txt.noServices], 'img/plus/bricolage1.svg')
  return tileGrid(
    open.map(({ id, name, picture, people }) =>
      tile({
        id: `aficheCategories_${id}`,
        icon: picture as ImageUrl,
        label: html`${name}${badge(people)}`,
        onTap: () => fonction_goto(name, id, choices),
      }),
    ),
    { id: 'Gistion_Service_list' },
  )
}

export default defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.more),
  guards: [requireSectionAccess(isOffered)],
  load: async () => {
    if (allowed()) reply = await ask(BRICOLAGE_list, () => ({ city: persistent.city }))
  },
  view: () => html`
    ${allowed() ? pageHeader(Lang_txt[txt.services], { id: 'Gistion_Service_list__titel', back: goBack }) : nothing}
    ${list()}`,
})
