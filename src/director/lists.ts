// The director's lists of users, accounts, ads and online users. They are read-only, and each is loaded with one request.
import { html, nothing } from 'lit-html'
import './director.css'
import { accountKindLabel } from '../core/account'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { accountKindNames, Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { waitForNextPaint } from '../core/lists/waitForNextPaint'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { emptyState, labelWithScreenReaderText, loadingMessage, pageHeader, tabBar } from '../core/ui'
import { everywhere } from '../core/wire/ads'
import { textOrVide } from '../core/wire/codec'
import {
  listAllAccountsRequest,
  listAllUsersRequest,
  listOnlineUsersRequest,
  listUsersOfLast24HoursRequest,
  listWaitingAdsRequest,
  type OnlineRow,
} from '../core/wire/director'
import type { ScreenName } from '../core/wire/screenNames'

/** A list entry for a user, an account or an ad. */
interface Entry {
  id: string
  /** Displayed before the heading. */
  accountKind?: string
  heading: unknown
  /** The two lines below the heading. */
  lines: [unknown, string]
  /** Small text below the lines. */
  note?: unknown
  /** Only for ads: the address of the photo, or '' if there is none. */
  photo?: string
}

interface Tab {
  label: () => string
  screen: ScreenName
}

interface DirectorList {
  title: () => string
  /** The tabs for switching between this list and a related one. Missing if there is no related list. */
  tabs?: Tab[]
  /** The index of the tab for this list. */
  activeTab?: number
  /** The CSS class of the list. */
  style: 'people' | 'online' | 'ads'
  load: () => Promise<Entry[]>
}

// ---- The texts of an entry ----

/** Returns '' in place of "vide", which the servers send for a missing value. */
const valueOrEmpty = (value: string) => textOrVide.read(value)

/** Options for requests that only the director may send. If the servers refuse one, the app logs the user out of the account. */
const onlyForDirector = { unexpectedCodeAction: 'leaveAccount' } as const

/** Returns the label of an account kind in the user's language, or the kind itself if it has no label. */
const accountKindText = (kind: string) => accountKindNames[kind] ?? accountKindLabel(kind) ?? kind

/**
 * Joins a name and another text, or returns one of them if the other is missing. `<bdi>` keeps the text readable if the
 * name contains a character that reverses the direction of writing.
 */
const joinNameAndText = (name: string, separator: string, text: string) => {
  if (!name || !text) return name || text
  return html`${name}${separator}<bdi>${text}</bdi>`
}

const lastLogin = { fr: 'Dernière connexion', ar: 'آخر دخول', en: 'Last login' }

// ---- The lists ----

const userAndAccountTabs: Tab[] = [
  { label: () => Lang_txt[txt.users], screen: 'HomeAplication_directeur_general_p2' },
  { label: () => Lang_txt[txt.accounts], screen: 'HomeAplication_directeur_general_p2-compte' },
]

const users: DirectorList = {
  title: () => Lang_txt[txt.accountsAndUsers],
  tabs: userAndAccountTabs,
  activeTab: 0,
  style: 'people',
  load: async () => {
    const { LISTEINFO } = await sendRequest(listAllUsersRequest, () => ({}), onlyForDirector)
    return LISTEINFO.map(({ id, registered, name, phone, city, district, entered }) => ({
      id,
      heading: `${registered} - ${name}`,
      lines: [valueOrEmpty(phone), joinNonEmpty(' / ', city, district)],
      note: html`${localized(lastLogin)} : <bdi>${entered}</bdi>`,
    }))
  },
}

const accounts: DirectorList = {
  title: () => Lang_txt[txt.accountsAndUsers],
  tabs: userAndAccountTabs,
  activeTab: 1,
  style: 'people',
  load: async () => {
    const { LISTEINFO } = await sendRequest(listAllAccountsRequest, () => ({}), onlyForDirector)
    return LISTEINFO.map(({ id, kind, created, name, userName, phone, city }) => ({
      id,
      accountKind: kind,
      heading: `${created} - ${name}`,
      lines: [joinNameAndText(userName, ' - ', valueOrEmpty(phone)), city],
    }))
  },
}

/** Ads that are waiting to be published. */
const ads: DirectorList = {
  title: () => Lang_txt[txt.publicationRequests],
  style: 'ads',
  load: async () => {
    const { rows } = await sendRequest(listWaitingAdsRequest, () => ({}), onlyForDirector)
    return rows.map(({ id, accountName, userName, accountKind, adKind, city, date, photo }) => ({
      id,
      heading: joinNameAndText(accountName, '  /  ', userName),
      lines: [
        joinNonEmpty('  /  ', accountKindText(accountKind), accountKindText(adKind)),
        city === everywhere ? Lang_txt[txt.allCities] : cityName(city),
      ],
      note: date,
      photo,
    }))
  },
}

const onlineTabs: Tab[] = [
  { label: () => Lang_txt[txt.online], screen: 'HomeAplication_directeur_general_p4' },
  { label: () => Lang_txt[txt.last24Hours], screen: 'HomeAplication_directeur_general_p4-24h' },
]

/** The account kind of users who haven't logged in to an account yet. */
const noAccountKind = 'vide'

/** Returns a user's entry for the lists of online users. It shows when they signed in, and when they were last active. */
const onlineEntry = ({ user, entered, seen, info, account, kind, role }: OnlineRow): Entry => {
  const hasAccount = kind !== noAccountKind
  return {
    id: user,
    accountKind: kind,
    heading: hasAccount ? joinNameAndText(account, ' - ', role) : '',
    lines: [entered, seen],
    note: info,
  }
}

const onlineUsers: DirectorList = {
  title: () => Lang_txt[txt.onlineUsers],
  tabs: onlineTabs,
  activeTab: 0,
  style: 'online',
  load: async () => {
    const { rows } = await sendRequest(listOnlineUsersRequest, () => ({}), onlyForDirector)
    return rows.map(onlineEntry)
  },
}

const usersOfLast24Hours: DirectorList = {
  title: () => Lang_txt[txt.onlineUsers],
  tabs: onlineTabs,
  activeTab: 1,
  style: 'online',
  load: async () => {
    const { rows } = await sendRequest(listUsersOfLast24HoursRequest, () => ({}), onlyForDirector)
    return rows.map(onlineEntry)
  },
}

// ---- The screen ----

/** Renders the photo of an ad, or a placeholder if it has none. */
const photoOf = (address: string) =>
  html`<img src=${valueOrEmpty(address) || 'img/webp/nofoto.webp'} alt="" loading="lazy">`

/** Renders a list entry: the photo, the kind of account and the heading, and below them two lines of text and a note. */
const entryView = ({ id, accountKind, heading, lines, note, photo }: Entry) => {
  // Only ads have a photo, or a placeholder for it.
  const image = photo === undefined ? nothing : photoOf(photo)
  const kindText = accountKind === undefined ? nothing : html`<bdi>( ${accountKindText(accountKind)} )</bdi> `
  return html`<div id="afiche_${id}" class="entry">${image}<strong>${kindText}${heading}</strong><span>${lines[0]}</span><span>${lines[1]}</span><small>${note}</small></div>`
}

const entriesPerPart = 50

/**
 * Splits a list into parts of fifty entries. The style sheet makes the browser render only the visible parts, because a list
 * can have ten thousand entries.
 */
const splitIntoParts = (entries: Entry[]) =>
  Array.from({ length: Math.ceil(entries.length / entriesPerPart) }, (_, index) =>
    entries.slice(index * entriesPerPart, (index + 1) * entriesPerPart),
  )

/** Renders the entries of a list, or a message that there are none. */
const entriesView = (entries: Entry[], style: DirectorList['style']) => {
  if (entries.length === 0) return emptyState(Lang_txt[txt.nothingToDisplay])
  return html`
    <div id="VENTEACHAT_list_div" class="director_list ${style}">
      ${splitIntoParts(entries).map(part => html`<div class="part">${part.map(entryView)}</div>`)}
    </div>`
}

/** `txt_p_1` is the id of the screen's title, so the first tab's label has the id `txt_p_2`. */
const firstTabTextNumber = 2

/** Returns the tabs above a list. Each tab opens the screen with its own list. */
const listTabs = ({ title, tabs = [], activeTab = 0 }: DirectorList) =>
  tabBar(
    tabs.map(({ label, screen }, index) => ({
      id: `idgoto_p${index + 1}`,
      // The labels are numbered from 2, because `txt_p_1` is the id of the screen's title.
      textId: `txt_p_${index + firstTabTextNumber}`,
      label: label(),
      active: index === activeTab,
      onTap: () => openScreen(screen, { target: 'content', delayMs: pressEffectMs }),
    })),
    { label: title() },
  )

/**
 * Returns the title of a list. The lists of two tabs have the same title, so for the second tab, screen readers also read the
 * label of the tab.
 */
const fullTitle = ({ title, tabs = [], activeTab = 0 }: DirectorList) => {
  const secondTab = activeTab > 0 ? tabs[activeTab] : undefined
  return secondTab ? labelWithScreenReaderText(title(), secondTab.label()) : title()
}

/** Renders the title of a list, and its tabs if it has any. The header stays visible while the user scrolls. */
const listHeader = (list: DirectorList) => {
  const hasTabs = Boolean(list.tabs?.length)
  return html`<div class="director_head">${pageHeader(fullTitle(list), { id: 'txt_p_1' })} ${hasTabs ? listTabs(list) : nothing}</div>`
}

/** The entries of the open list. Undefined while the list is loading. */
let displayedEntries: Entry[] | undefined

/** Returns the screen for one of the director's lists, such as the list of all users. */
const listScreen = (list: DirectorList): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    load: async () => {
      const entries = await list.load()
      // First display only the first entries, because rendering all of them can take a while.
      displayedEntries = entries.slice(0, entriesPerPart)
      redrawScreen()
      await waitForNextPaint()
      // The screen is rendered again when `load` has ended, now with all entries.
      displayedEntries = entries
    },
    view: () =>
      html`${listHeader(list)}${displayedEntries ? entriesView(displayedEntries, list.style) : loadingMessage()}`,
  })

export const usersScreen = listScreen(users)
export const accountsScreen = listScreen(accounts)
export const adsScreen = listScreen(ads)
export const onlineScreen = listScreen(onlineUsers)
export const onlineTodayScreen = listScreen(usersOfLast24Hours)
