// The home screen of a union, with tiles for its announcements and its members.
import { html } from 'lit-html'
import { appName } from '../core/constants'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { joinScreenParams, noItem } from '../core/screenParams'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { heroCard, tile, tileGrid } from '../core/ui'

const openWithParams = (
  screen: 'HomeAplication_SyndicatsDL_p2-Anonnce' | 'HomeAplication_SyndicatsDL_p3-Abonne',
  paramsKind: 'ANONNCE' | 'ABONNE',
) => openScreen(screen, { target: 'content', delayMs: pressEffectMs, params: joinScreenParams(paramsKind, noItem) })

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasUnions, { rendersUntilSignIn: true })],
  load: clearListCache,
  view: () => html`
    ${heroCard(html`<h1>${appName}</h1>`, { picture: 'img/hero-header-4.webp' })}
    ${tileGrid([
      tile({
        id: 'idclickgotopg_p2-Anonnce',
        icon: 'photo/SyndicatsDL/Anonnce.png',
        label: Lang_txt[txt.newsAndAnnouncements],
        labelId: 'txt_p2',
        onTap: () => openWithParams('HomeAplication_SyndicatsDL_p2-Anonnce', 'ANONNCE'),
      }),
      tile({
        id: 'idclickgotopg_p3-Abonne',
        icon: 'photo/SyndicatsDL/Abonne.png',
        label: Lang_txt[txt.members],
        labelId: 'txt_p3',
        onTap: () => openWithParams('HomeAplication_SyndicatsDL_p3-Abonne', 'ABONNE'),
      }),
    ])}`,
})
