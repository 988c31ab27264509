// The tabs for switching between the unions' news and the list of unions.
import { html, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { labelWithScreenReaderText, pageHeader, tabBar } from '../core/ui'

/** Returns "Unions", the title of both screens. On the screen with the news, screen readers also read "Latest news". */
const screenTitle = (isNewsActive: boolean) =>
  isNewsActive ? labelWithScreenReaderText(Lang_txt[txt.unions], Lang_txt[txt.latestNews]) : Lang_txt[txt.unions]

const newsScreen = 'HomeAplication_p6'
const unionListScreen = 'HomeAplication_p6-Syndicats_list'

/** Returns the title and the tabs for the top of two screens: the news, and the list of unions. Guests see no tabs. */
export const unionTabs = (activeTab: 'Listactualites' | 'Syndicats'): TemplateResult => {
  const isNewsActive = activeTab === 'Listactualites'
  return html`
    ${pageHeader(screenTitle(isNewsActive), { back: goBack })}
    ${tabBar(
      [
        {
          id: 'idgoto_Listactualites',
          textId: 'txt_Actualites',
          icon: 'news',
          label: Lang_txt[txt.latestNews],
          active: isNewsActive,
          onTap: () => openScreen(newsScreen, { target: 'content', delayMs: pressEffectMs }),
        },
        {
          id: 'idgoto_Syndicats',
          textId: 'txt_Syndicats',
          icon: 'users',
          label: Lang_txt[txt.unions],
          active: !isNewsActive,
          onTap: () => openScreen(unionListScreen, { target: 'content', delayMs: pressEffectMs }),
        },
      ],
      { id: 'divafiche_MenuStandar', label: Lang_txt[txt.unions], hidden: isGuest() },
    )}`
}
