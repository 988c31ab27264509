// The home of advertisers: the two kinds of ads, as far as the account has them.
import { html, nothing } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import { forgetList } from '../core/lists/listCache'
import { openScreen } from '../core/navigation'
import { requireSectionAccess, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { hero, type ImageUrl, notice, tile, tiles } from '../core/ui'

const section = (name: 'bonne_occasion' | 'jobe_stage', icon: ImageUrl, label: string, shown: boolean) =>
  tile({
    id: `idclickgotopg_Anonnce_${name}`,
    icon,
    label,
    hidden: !shown,
    onTap: () => openScreen(`HomeAplication_Anonnce_${name}_p1`, { in: 'content', after: 400 }),
  })

export default screen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.PLUS_MENU === 'y', { soft: true })],
  load: forgetList,
  view: () => html`
    ${hero(html`<p>${Lang_txt[40]}</p><h1>${persistent.LS_CompteUser_ID_PROFILE_perinomname}</h1>`)}
    ${tiles([
      section('bonne_occasion', 'img/plus/deriririveriv.png', Lang_txt[69], persistent.DERIRIRIVERIV_MENU === 'y'),
      section('jobe_stage', 'img/plus/jobestage.png', Lang_txt[72], persistent.JOBESTAGE_MENU === 'y'),
    ])}
    ${
      persistent.DERIRIRIVERIV_MENU === 'y' || persistent.JOBESTAGE_MENU === 'y'
        ? nothing
        : notice(Lang_txt_G[202], 'orange', { title: Lang_txt_G[201] })
    }`,
})
