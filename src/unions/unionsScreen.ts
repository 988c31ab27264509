// What the unions' news and the list of unions have in common, such as the tabs for switching between them.
import { html } from 'lit-html'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { labelWithScreenReaderText, pageHeader, tabBar } from '../core/ui'
import { tradeUnionKindForAccount } from '../core/wire/unions'

/** The kind of unions that the current account can join. */
export const unionKind = tradeUnionKindForAccount(currentAccount().kind) ?? ''

type Tab = 'news' | 'unions'

const header = (activeTab: Tab) => {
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

export const unionsScreen = (activeTab: Tab, load: () => unknown, list: () => unknown): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    guards: [requireSectionAccess(() => persistent.hasUnions)],
    load,
    view: () => html`
      ${header(activeTab)}
      <div id="FORUM_list_div">${list()}</div>`,
    onFirstRender: enablePullToRefresh,
  })
