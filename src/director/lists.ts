// The director's read-only lists of users, accounts, ads and online users. Each is loaded with one request.
import { html, nothing } from 'lit-html'
import './director.css'
import { accountKindLabel } from '../core/account/currentAccount'
import { joinNonEmpty } from '../core/formats/strings'
import { accountKindNames, Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { cityName } from '../core/lists/citySelect'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { emptyState, labelWithScreenReaderText, loadingMessage, pageHeader, tabBar } from '../core/ui'
import { everywhere } from '../core/wire/ads'
import {
  listAllAccountsRequest,
  listAllUsersRequest,
  listOnlineUsersRequest,
  listUsersOfLast24HoursRequest,
  listWaitingAdsRequest,
} from '../core/wire/director'
import type { ScreenName } from '../core/wire/screenNames'

// ---- The screen of a list ----

/** A list entry for a user, an account or an ad. */
interface Entry {
  id: string
  accountKind?: string
  heading: unknown
  lines: [string, string]
  note?: unknown
  /** Only for ads: the address of the photo, or '' if there is none. */
  photo?: string
}

interface DirectorList {
  title: () => string
  /** The tabs for switching between this list and a related one. */
  tabs?: { label: () => string; screen: ScreenName }[]
  activeTab?: number
  /** The CSS class of the list. */
  style: 'people' | 'online' | 'ads'
  load: () => Promise<Entry[]>
}

const accountKindText = (kind: string) => accountKindNames[kind] ?? accountKindLabel(kind) ?? kind

const entryView = ({ id, accountKind, heading, lines, note, photo }: Entry) => {
  const image = photo === undefined ? nothing : html`<img src=${photo || 'img/webp/nofoto.webp'} alt="" loading="lazy">`
  const kindText = accountKind ? html`<bdi>( ${accountKindText(accountKind)} )</bdi> ` : nothing
  return html`<div id="afiche_${id}" class="entry">${image}<strong>${kindText}${heading}</strong><span>${lines[0]}</span><span>${lines[1]}</span><small>${note}</small></div>`
}

const entriesView = (entries: Entry[], style: DirectorList['style']) => {
  if (entries.length === 0) return emptyState(Lang_txt[txt.nothingToDisplay])
  return html`<div id="VENTEACHAT_list_div" class="director_list ${style}">${cardList(entries, entryView)}</div>`
}

const listHeader = ({ title, tabs = [], activeTab = 0 }: DirectorList) => {
  // The lists of two tabs have the same title, so screen readers also read the label of the tab.
  const tab = tabs[activeTab]
  const fullTitle = tab ? labelWithScreenReaderText(title(), tab.label()) : title()
  const tabButtons = tabs.map(({ label, screen }, index) => ({
    id: `idgoto_p${index + 1}`,
    // The labels are numbered from 2, because `txt_p_1` is the id of the screen's title.
    textId: `txt_p_${index + 2}`,
    label: label(),
    active: index === activeTab,
    onTap: () => openScreen(screen, { target: 'content', delayMs: pressEffectMs }),
  }))
  return html`
    <div class="director_head">
      ${pageHeader(fullTitle, { id: 'txt_p_1' })} ${tabs.length ? tabBar(tabButtons, { label: title() }) : nothing}
    </div>`
}

const listScreen = (list: DirectorList) => {
  let entries: Entry[] | undefined
  return defineScreen({
    window: 'framed',
    load: async () => {
      entries = await list.load()
    },
    view: () => html`${listHeader(list)}${entries ? entriesView(entries, list.style) : loadingMessage()}`,
  })
}

// ---- The lists ----

/** Options for requests that only the director may send. If the servers refuse one, the app logs the user out of the account. */
const onlyForDirector = { unexpectedCodeAction: 'leaveAccount' } as const

const lastLogin = { fr: 'Dernière connexion', ar: 'آخر دخول', en: 'Last login' }

const listOfAllUsersOrAccounts = (activeTab: number, load: DirectorList['load']) =>
  listScreen({
    title: () => Lang_txt[txt.accountsAndUsers],
    tabs: [
      { label: () => Lang_txt[txt.users], screen: 'HomeAplication_directeur_general_p2' },
      { label: () => Lang_txt[txt.accounts], screen: 'HomeAplication_directeur_general_p2-compte' },
    ],
    activeTab,
    style: 'people',
    load,
  })

export const usersScreen = listOfAllUsersOrAccounts(0, async () => {
  const { rows } = await sendRequest(listAllUsersRequest, () => ({}), onlyForDirector)
  return rows.map(({ id, registered, name, phone, city, district, entered }) => ({
    id,
    heading: joinNonEmpty(' - ', registered, name),
    lines: [phone, joinNonEmpty(' / ', city, district)],
    note: html`${localized(lastLogin)} : <bdi>${entered}</bdi>`,
  }))
})

export const accountsScreen = listOfAllUsersOrAccounts(1, async () => {
  const { rows } = await sendRequest(listAllAccountsRequest, () => ({}), onlyForDirector)
  return rows.map(({ id, kind, created, name, userName, phone, city }) => ({
    id,
    accountKind: kind,
    heading: joinNonEmpty(' - ', created, name),
    lines: [joinNonEmpty(' - ', userName, phone), city],
  }))
})

/** Ads that are waiting to be published. */
export const adsScreen = listScreen({
  title: () => Lang_txt[txt.publicationRequests],
  style: 'ads',
  load: async () => {
    const { rows } = await sendRequest(listWaitingAdsRequest, () => ({}), onlyForDirector)
    return rows.map(({ id, accountName, userName, accountKind, adKind, city, date, photo }) => ({
      id,
      heading: joinNonEmpty('  /  ', accountName, userName),
      lines: [
        joinNonEmpty('  /  ', accountKindText(accountKind), accountKindText(adKind)),
        city === everywhere ? Lang_txt[txt.allCities] : cityName(city),
      ],
      note: date,
      photo,
    }))
  },
})

const onlineUsersScreen = (activeTab: number, request: typeof listOnlineUsersRequest) =>
  listScreen({
    title: () => Lang_txt[txt.onlineUsers],
    tabs: [
      { label: () => Lang_txt[txt.online], screen: 'HomeAplication_directeur_general_p4' },
      { label: () => Lang_txt[txt.last24Hours], screen: 'HomeAplication_directeur_general_p4-24h' },
    ],
    activeTab,
    style: 'online',
    load: async () => {
      const { rows } = await sendRequest(request, () => ({}), onlyForDirector)
      return rows.map(({ user, entered, seen, info, account, kind, role }) => ({
        id: user,
        // The kind is missing for users who haven't opened an account yet. `accountKindNames.vide` is the text that says so.
        accountKind: kind || 'vide',
        heading: kind && joinNonEmpty(' - ', account, role),
        lines: [entered, seen],
        note: info,
      }))
    },
  })

export const onlineScreen = onlineUsersScreen(0, listOnlineUsersRequest)
export const onlineTodayScreen = onlineUsersScreen(1, listUsersOfLast24HoursRequest)
