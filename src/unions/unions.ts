// The unions that laboratories and practices can join, on two screens: the unions' news, and the list where the user asks to join.
import { html, nothing } from 'lit-html'
import './unions.css'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  avatar,
  button,
  card,
  emptyState,
  errorOutcome,
  iconForRequestState,
  liveText,
  loadingMessage,
  pageHeader,
  row,
  type StateIconKind,
  tabBar,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { notAllowedCode, successCode } from '../core/wire/responseCodes'
import {
  alreadyRequestedCode,
  askToJoinUnionRequest,
  listUnionNewsRequest,
  listUnionsRequest,
  newsRow,
  tradeUnionKindForAccount,
  type Union,
} from '../core/wire/unions'
import { newsCard } from './newsCard'

/** The kind of unions that the current account can join. */
const unionKind = tradeUnionKindForAccount(currentAccount().kind) ?? ''

// ---- What both screens have in common ----

const unionsScreen = (activeTab: 'news' | 'unions', load: () => unknown, list: () => unknown) => {
  const tabs = () => [
    {
      id: 'idgoto_Listactualites',
      textId: 'txt_Actualites',
      icon: 'news' as const,
      label: Lang_txt[txt.latestNews],
      active: activeTab === 'news',
      onTap: () => openScreen('HomeAplication_p6', { target: 'content', delayMs: pressEffectMs }),
    },
    {
      id: 'idgoto_Syndicats',
      textId: 'txt_Syndicats',
      icon: 'users' as const,
      label: Lang_txt[txt.unions],
      active: activeTab === 'unions',
      onTap: () => openScreen('HomeAplication_p6-Syndicats_list', { target: 'content', delayMs: pressEffectMs }),
    },
  ]
  return defineScreen({
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    guards: [requireSectionAccess(() => persistent.hasUnions)],
    load,
    view: () => html`
      ${pageHeader(Lang_txt[activeTab === 'news' ? txt.latestNews : txt.unions], { back: goBack })}
      ${tabBar(tabs(), { id: 'divafiche_MenuStandar', label: Lang_txt[txt.unions], hidden: isGuest() })}
      <div id="FORUM_list_div">${list()}</div>`,
    onFirstRender: enablePullToRefresh,
  })
}

// ---- The news ----

const news = pagedList({
  owner: 'HomeAplication_p6',
  rowCodec: newsRow,
  request: (offset, anchor) => sendRequest(listUnionNewsRequest, () => ({ offset, anchor, kind: unionKind })),
  anchor: ({ time }) => time,
})

export const unionNews = unionsScreen('news', news.load, () => news.view(newsCard, emptyState(Lang_txt[txt.noResults])))

// ---- The list of unions ----

let unions: Union[] | undefined

const loadUnions = async () => {
  unions = (await sendRequest(listUnionsRequest, () => ({ kind: unionKind }))).unions
}

/** The ids of the unions whose cards are open. Cards can't be closed again. */
const openedIds = new Set<string>()

const openUnionCard = (id: string): void => {
  openedIds.add(id)
  redrawScreen()
}

const unionCard = (union: Union) => {
  const { id, name, icon: picture, members, membership } = union
  const isOpen = openedIds.has(id)
  // The cards of unions that the user has joined have nothing more to show.
  const canOpen = !isOpen && membership !== 'member'
  return card(
    [
      row({
        leading: avatar(picture),
        title: name,
        text: `${members || 0} ${Lang_txt[txt.members]}`,
        onTap: canOpen ? () => openUnionCard(id) : undefined,
      }),
      isOpen ? membershipRequest(union) : nothing,
    ],
    { id: `afiche_${id}`, class: 'union' },
  )
}

const membershipRequest = (union: Union) => {
  if (request?.unionId === union.id)
    return row({ leading: html`${iconForRequestState(request.iconKind)}`, title: liveText(request.text) })
  if (union.membership === 'requested') return row({ leading: 'clock', title: Lang_txt[txt.alreadyRequested] })
  return button(Lang_txt[txt.requestMembership], () => askToJoinUnion(union), {
    id: `afiche_BTNinscription_${union.id}`,
    icon: 'user-plus',
  })
}

// ---- Asking to join ----

/** What the union's card shows in place of the join button. Until the screen reloads, the user can't ask another union. */
let request: { unionId: string; iconKind: StateIconKind; text: string } | undefined

const askToJoinUnion = async ({ id, account }: Union) => {
  if (request) return
  const showOnCard = (iconKind: StateIconKind, text: string) => {
    request = { unionId: id, iconKind, text }
    redrawScreen()
  }
  showOnCard('busy', Lang_txt[txt.requestingMembership])
  const { code, outcome } = await sendRequest(askToJoinUnionRequest, () => ({ kind: unionKind, union: account }), {
    // The card shows the outcome of every code except this one, for which `sendRequest` shows its usual message.
    codes: response => response.code !== notAllowedCode,
  })
  if (outcome === outcomes.done) showOnCard(outcomes.done, Lang_txt[txt.requestCompleted])
  else if (code === alreadyRequestedCode) showOnCard(outcomes.refused, Lang_txt[txt.alreadyRequested])
  else if (code === successCode) showOnCard(outcomes.refused, Lang_txt[txt.tryAgainLater])
  else showOnCard(errorOutcome, Lang_txt[txt.requestingMembership])
  reloadScreen(1500)
}

// ---- The screen ----

const unionCards = () => {
  if (!unions) return loadingMessage()
  return unions.length ? unions.map(unionCard) : emptyState(Lang_txt[txt.noResults])
}

export const unionList = unionsScreen('unions', loadUnions, unionCards)

// Exported under the names that the platform's documentation uses.
export { askToJoinUnion as function_inscription, openUnionCard as fonction_goto }
