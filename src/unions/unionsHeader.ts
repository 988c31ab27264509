// The tabs for switching between the unions' news and the list of unions.
import { html, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { labelWithScreenReaderText, pageHeader, tabBar } from '../core/ui'

export const unionTabs = (activeTab: 'Listactualites' | 'Syndicats'): TemplateResult => {
  const isNewsActive = activeTab === 'Listactualites'
  const title = Lang_txt[txt.unions]
  return html`
    ${pageHeader(isNewsActive ? labelWithScreenReaderText(title, Lang_txt[txt.latestNews]) : title, { back: goBack })}
    ${tabBar(
      [
        {
          id: 'idgoto_Listactualites',
          textId: 'txt_Actualites',
          icon: 'news',
          label: Lang_txt[txt.latestNews],
          active: isNewsActive,
          onTap: () => openScreen('HomeAplication_p6', { target: 'content', delayMs: pressEffectMs }),
        },
        {
          id: 'idgoto_Syndicats',
          textId: 'txt_Syndicats',
          icon: 'users',
          label: title,
          active: !isNewsActive,
          onTap: () => openScreen('HomeAplication_p6-Syndicats_list', { target: 'content', delayMs: pressEffectMs }),
        },
      ],
      { id: 'divafiche_MenuStandar', label: title, hidden: isGuest() },
    )}`
}
