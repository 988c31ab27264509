// The director's lists of users, accounts, ads and online users. They are read-only, and each is loaded with one request.
import { html, nothing } from 'lit-html'
import './director.css'
import { accountKindLabel } from '../core/account'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt, langCC, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { afterNextPaint } from '../core/lists/afterNextPaint'
import { cityName } from '../core/lists/citySelect'
import { openScreen, pressEffectMs } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, draw, type ScreenDefinition } from '../core/screen'
import { emptyState, labelWithContext, loadingState, pageHeader, tabBar } from '../core/ui'
import { everywhere } from '../core/wire/ads'
import { textOrVide } from '../core/wire/codec'
import {
  Administration_p2_compte,
  Administration_p2_user,
  Administration_p3_Advertisinguser,
  Administration_p4_Online,
  Administration_p4_Online24h,
  type OnlineRow,
} from '../core/wire/director'
import type { ScreenName } from '../core/wire/screenNames'

interface Entry {
  id: string
  accountKind?: string
  heading: unknown
  /** The two lines below the heading. */
  lines: [unknown, string]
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
  /** The list's own tab and the one next to it. */
  tabs?: Tab[]
  activeTab?: number
  /** A CSS class. */
  style: 'people' | 'online' | 'ads'
  load: () => Promise<Entry[]>
}

// ---- The texts of an entry ----

/** Users who aren't the director have to enter their account again. */
const onlyForDirector = { otherCode: 'leaveAccount' } as const

const accountKindText = (kind: string) => langCC[kind] ?? accountKindLabel(kind) ?? kind

/** Joins a name and another text. `<bdi>` keeps the text readable if the name contains a character that reverses the direction. */
const joinIsolated = (name: string, separator: string, text: string) => {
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
    const { LISTEINFO } = await ask(Administration_p2_user, () => ({}), onlyForDirector)
    return LISTEINFO.map(({ id, registered, name, phone, city, district, entered }) => ({
      id,
      heading: `${registered} - ${name}`,
      lines: [textOrVide.read(phone), joinNonEmpty(' / ', city, district)],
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
    const { LISTEINFO } = await ask(Administration_p2_compte, () => ({}), onlyForDirector)
    return LISTEINFO.map(({ id, kind, created, name, userName, phone, city }) => ({
      id,
      accountKind: kind,
      heading: `${created} - ${name}`,
      lines: [joinIsolated(userName, ' - ', textOrVide.read(phone)), city],
    }))
  },
}

/** Ads that are waiting to be published. */
const ads: DirectorList = {
  title: () => Lang_txt[txt.publicationRequests],
  style: 'ads',
  load: async () => {
    const { rows } = await ask(Administration_p3_Advertisinguser, () => ({}), onlyForDirector)
    return rows.map(({ id, accountName, userName, accountKind, adKind, city, date, photo }) => ({
      id,
      heading: joinIsolated(accountName, '  /  ', userName),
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

const onlineEntry = ({ user, entered, seen, info, account, kind, role }: OnlineRow): Entry => {
  const hasAccount = kind !== 'vide'
  return {
    id: user,
    accountKind: kind,
    heading: hasAccount ? joinIsolated(account, ' - ', role) : '',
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
    const { rows } = await ask(Administration_p4_Online, () => ({}), onlyForDirector)
    return rows.map(onlineEntry)
  },
}

const usersOfLast24Hours: DirectorList = {
  title: () => Lang_txt[txt.onlineUsers],
  tabs: onlineTabs,
  activeTab: 1,
  style: 'online',
  load: async () => {
    const { rows } = await ask(Administration_p4_Online24h, () => ({}), onlyForDirector)
    return rows.map(onlineEntry)
  },
}

// ---- The screen ----

const photoOf = (address: string) =>
  html`<img src=${textOrVide.read(address) || 'img/webp/nofoto.webp'} alt="" loading="lazy">`

const entryView = ({ id, accountKind, heading, lines, note, photo }: Entry) => {
  const image = photo === undefined ? nothing : photoOf(photo)
  const kindText = accountKind === undefined ? nothing : html`<bdi>( ${accountKindText(accountKind)} )</bdi> `
  return html`<div id="afiche_${id}" class="entry">${image}<strong>${kindText}${heading}</strong><span>${lines[0]}</span><span>${lines[1]}</span><small>${note}</small></div>`
}

const entriesPerPart = 50

/** Splits a list into parts. With up to ten thousand entries, the browser skips the rendering of parts that are out of sight. */
const splitIntoParts = (entries: Entry[]) =>
  Array.from({ length: Math.ceil(entries.length / entriesPerPart) }, (_, index) =>
    entries.slice(index * entriesPerPart, (index + 1) * entriesPerPart),
  )

const directorList = ({ title, tabs = [], activeTab = 0, style, load }: DirectorList): ScreenDefinition => {
  let entries: Entry[] | undefined
  /** Only the first part is rendered at first, so that the list appears quickly. */
  let showsAllParts = false

  const listTabs = () =>
    tabBar(
      tabs.map(({ label, screen }, index) => ({
        id: `idgoto_p${index + 1}`,
        textId: `txt_p_${index + 2}`,
        label: label(),
        active: index === activeTab,
        onTap: () => openScreen(screen, { target: 'content', delayMs: pressEffectMs }),
      })),
      { label: title() },
    )

  const header = () => {
    // The second tab's label tells screen readers that this isn't the first tab's screen.
    const secondTab = activeTab > 0 ? tabs[activeTab] : undefined
    const fullTitle = secondTab ? labelWithContext(title(), secondTab.label()) : title()
    return html`<div class="director_head">${pageHeader(fullTitle, { id: 'txt_p_1' })} ${tabs.length ? listTabs() : nothing}</div>`
  }

  const list = () => {
    if (!entries) return loadingState()
    if (!entries.length) return emptyState(Lang_txt[txt.nothingToDisplay])
    const parts = splitIntoParts(showsAllParts ? entries : entries.slice(0, entriesPerPart))
    return html`
      <div id="VENTEACHAT_list_div" class="director_list ${style}">
        ${parts.map(part => html`<div class="part">${part.map(entryView)}</div>`)}
      </div>`
  }

  return defineScreen({
    window: 'framed',
    load: async () => {
      entries = await load()
      draw()
      await afterNextPaint()
      // The screen is rendered again when `load` is done.
      showsAllParts = true
    },
    view: () => html`${header()}${list()}`,
  })
}

export const usersScreen = directorList(users)
export const accountsScreen = directorList(accounts)
export const adsScreen = directorList(ads)
export const onlineScreen = directorList(onlineUsers)
export const onlineTodayScreen = directorList(usersOfLast24Hours)
