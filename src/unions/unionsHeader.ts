// The title of the screens with the unions' news and the list of unions, and the tabs for switching between them.
import { html, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { labelWithScreenReaderText, pageHeader, tabBar } from '../core/ui'

export const unionsHeader = (activeTab: 'news' | 'unions'): TemplateResult => {
  const isNewsActive = activeTab === 'news'
  const title = Lang_txt[txt.unions]
  // Both screens display the same title. On the one with the news, screen readers also read the name of its tab.
  const fullTitle = isNewsActive ? labelWithScreenReaderText(title, Lang_txt[txt.latestNews]) : title
  return html`
    ${pageHeader(fullTitle, { back: goBack })}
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
