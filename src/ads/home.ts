// The advertisers' home, with a tile for each of the two kinds of ads that the account has.
import { html, nothing } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { clearListCache } from '../core/lists/listCache'
import { openScreen } from '../core/navigation'
import { defineScreen, requireSectionAccess } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { heroCard, type ImageUrl, notice, tile, tileGrid } from '../core/ui'

const section = (name: 'bonne_occasion' | 'jobe_stage', icon: ImageUrl, label: string, shown: boolean) =>
  tile({
    id: `idclickgotopg_Anonnce_${name}`,
    icon,
    label,
    hidden: !shown,
    onTap: () => openScreen(`HomeAplication_Anonnce_${name}_p1`, { target: 'content', delayMs: 400 }),
  })

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasHub === 'y', { rendersMeanwhile: true })],
  load: clearListCache,
  view: () => html`
    ${heroCard(html`<p>${Lang_txt[txt.user]}</p><h1>${persistent.userName}</h1>`)}
    ${tileGrid([
      section(
        'bonne_occasion',
        'img/plus/deriririveriv.png',
        Lang_txt[txt.buyAndSell],
        persistent.hasSecondHand === 'y',
      ),
      section('jobe_stage', 'img/plus/jobestage.png', Lang_txt[txt.jobAds], persistent.hasJobs === 'y'),
    ])}
    ${
      persistent.hasSecondHand === 'y' || persistent.hasJobs === 'y'
        ? nothing
        : notice(Lang_txt_G[txtG.comeBackLater], 'orange', { title: Lang_txt_G[txtG.serviceSuspended] })
    }`,
})
