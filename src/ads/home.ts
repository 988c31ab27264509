// The start screen of advertisers. Some accounts only have one of the two kinds of ads.
import { html } from 'lit-html'
import { appName } from '../core/constants'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { heroCard, tile, tileGrid } from '../core/ui'

const openAds = (section: 'bonne_occasion' | 'jobe_stage') =>
  openScreen(`HomeAplication_Anonnce_${section}_p1`, { target: 'content', delayMs: pressEffectMs })

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasHub, { rendersUntilSignIn: true })],
  load: clearListCache,
  view: () => html`
    ${heroCard(html`<h1>${appName}</h1>`)}
    ${tileGrid([
      tile({
        id: 'idclickgotopg_Anonnce_bonne_occasion',
        icon: 'img/plus/deriririveriv.png',
        label: Lang_txt[txt.buyAndSell],
        hidden: !persistent.hasSecondHand,
        onTap: () => openAds('bonne_occasion'),
      }),
      tile({
        id: 'idclickgotopg_Anonnce_jobe_stage',
        icon: 'img/plus/jobestage.png',
        label: Lang_txt[txt.jobAds],
        hidden: !persistent.hasJobs,
        onTap: () => openAds('jobe_stage'),
      }),
    ])}`,
})
