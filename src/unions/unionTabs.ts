// The tabs for news and for the list of unions, for accounts that can join one.
import { html } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { labelWithContext, pageHeader, tabBar } from '../core/ui'

export const unionTabs = (active: 'Listactualites' | 'Syndicats') => html`
  ${pageHeader(active === 'Syndicats' ? Lang_txt[txt.unions] : labelWithContext(Lang_txt[txt.unions], Lang_txt[txt.latestNews]), { back: goBack })}
  ${tabBar(
    [
      {
        id: 'idgoto_Listactualites',
        textId: 'txt_Actualites',
        icon: 'news',
        label: Lang_txt[txt.latestNews],
        active: active === 'Listactualites',
        onTap: () => openScreen('HomeAplication_p6', { target: 'content', delayMs: 400 }),
      },
      {
        id: 'idgoto_Syndicats',
        textId: 'txt_Syndicats',
        icon: 'users',
        label: Lang_txt[txt.unions],
        active: active === 'Syndicats',
        onTap: () => openScreen('HomeAplication_p6-Syndicats_list', { target: 'content', delayMs: 400 }),
      },
    ],
    { id: 'divafiche_MenuStandar', label: Lang_txt[txt.unions], hidden: isGuest() },
  )}`
