// The director's lists. Each comes whole, in one reply, and is only read; the table below holds how they differ.
import { html, nothing } from 'lit-html'
import './director.css'
import { accountKindLabel } from '../core/account'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt, langCC, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { afterNextPaint } from '../core/lists/afterNextPaint'
import { cityName } from '../core/lists/citySelect'
import { openScreen } from '../core/navigation'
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
  /** Stands before the heading, in a language that may run the other way. */
  kind?: string
  heading: unknown
  first: unknown
  second: string
  small?: unknown
  /** The address of its picture, '' when it has none; undefined for people, who all have the same. */
  picture?: string
}

interface DirectorList {
  title: () => string
  /** The screen's own tab among those beside it. */
  tabs?: { labels: () => [string, string]; screens: [ScreenName, ScreenName]; active: 0 | 1 }
  /** What the lines of an entry are about, for its look. */
  of: 'people' | 'online' | 'ads'
  load: () => Promise<Entry[]>
}

/** Whoever is no director has to enter the account again. */
const refused = { otherCode: 'leaveAccount' } as const

const labelOf = (kind: string) => langCC[kind] ?? accountKindLabel(kind) ?? kind

/** A name may hold a sign that turns the direction of writing: what stands behind it is set apart. */
const behind = (name: string, separator: string, more: string) =>
  name && more ? html`${name}${separator}<bdi>${more}</bdi>` : name || more

const present = ({ user, entered, seen, info, account, kind, role }: OnlineRow): Entry => ({
  id: user,
  kind,
  heading: kind === 'vide' ? '' : behind(account, ' - ', role),
  first: entered,
  second: seen,
  small: info,
})

const lastLogin = { fr: 'Dernière connexion', ar: 'آخر دخول', en: 'Last login' }

const peopleTabs = {
  labels: (): [string, string] => [Lang_txt[txt.users], Lang_txt[txt.accounts]],
  screens: ['HomeAplication_directeur_general_p2', 'HomeAplication_directeur_general_p2-compte'],
} satisfies Partial<DirectorList['tabs']>

const onlineTabs = {
  labels: (): [string, string] => [Lang_txt[txt.online], Lang_txt[txt.last24Hours]],
  screens: ['HomeAplication_directeur_general_p4', 'HomeAplication_directeur_general_p4-24h'],
} satisfies Partial<DirectorList['tabs']>

const tables = {
  users: {
    title: () => Lang_txt[txt.accountsAndUsers],
    tabs: { ...peopleTabs, active: 0 },
    of: 'people',
    load: async () =>
      (await ask(Administration_p2_user, () => ({}), refused)).LISTEINFO.map(
        ({ id, registered, name, phone, city, district, entered }) => ({
          id,
          heading: `${registered} - ${name}`,
          first: textOrVide.read(phone),
          second: joinNonEmpty(' / ', city, district),
          small: html`${localized(lastLogin)} : <bdi>${entered}</bdi>`,
        }),
      ),
  },
  accounts: {
    title: () => Lang_txt[txt.accountsAndUsers],
    tabs: { ...peopleTabs, active: 1 },
    of: 'people',
    load: async () =>
      (await ask(Administration_p2_compte, () => ({}), refused)).LISTEINFO.map(
        ({ id, kind, created, name, userName, phone, city }) => ({
          id,
          kind,
          heading: `${created} - ${name}`,
          first: behind(userName, ' - ', textOrVide.read(phone)),
          second: city,
        }),
      ),
  },
  ads: {
    title: () => Lang_txt[txt.publicationRequests],
    of: 'ads',
    load: async () =>
      (await ask(Administration_p3_Advertisinguser, () => ({}), refused)).rows.map(
        ({ id, accountName, userName, accountKind, adKind, city, date, photo }) => ({
          id,
          heading: behind(accountName, '  /  ', userName),
          first: joinNonEmpty('  /  ', labelOf(accountKind), labelOf(adKind)),
          second: city === everywhere ? Lang_txt[txt.allCities] : cityName(city),
          small: date,
          picture: photo,
        }),
      ),
  },
  online: {
    title: () => Lang_txt[txt.onlineUsers],
    tabs: { ...onlineTabs, active: 0 },
    of: 'online',
    load: async () => (await ask(Administration_p4_Online, () => ({}), refused)).rows.map(present),
  },
  today: {
    title: () => Lang_txt[txt.onlineUsers],
    tabs: { ...onlineTabs, active: 1 },
    of: 'online',
    load: async () => (await ask(Administration_p4_Online24h, () => ({}), refused)).rows.map(present),
  },
} satisfies Record<string, DirectorList>

const item = ({ id, kind, heading, first, second, small, picture }: Entry) => html`
  <div id="afiche_${id}" class="entry">${picture === undefined ? nothing : html`<img src=${textOrVide.read(picture) || 'img/webp/nofoto.webp'} alt="" loading="lazy">`}<strong>${kind === undefined ? nothing : html`<bdi>( ${labelOf(kind)} )</bdi> `}${heading}</strong><span>${first}</span><span>${second}</span><small>${small}</small></div>`

/** Ten thousand people may stand here: the browser passes over whole parts that are out of sight. */
const partSize = 50

const parts = (entries: Entry[]) =>
  Array.from({ length: Math.ceil(entries.length / partSize) }, (_, at) =>
    entries.slice(at * partSize, (at + 1) * partSize),
  )

const directorList = ({ title, tabs, of, load }: DirectorList): ScreenDefinition => {
  let entries: Entry[] | undefined
  let isWhole = false
  const bar = () => {
    if (!tabs) return nothing
    return tabBar(
      tabs.labels().map((label, at) => ({
        id: `idgoto_p${at + 1}`,
        textId: `txt_p_${at + 2}`,
        label,
        active: at === tabs.active,
        onTap: () => openScreen(tabs.screens[at] as ScreenName, { target: 'content', delayMs: 400 }),
      })),
      { label: title() },
    )
  }
  const list = () => {
    if (!entries) return loadingState()
    if (!entries.length) return emptyState(Lang_txt[txt.nothingToDisplay])
    return html`
      <div id="VENTEACHAT_list_div" class="director_list ${of}">
        ${parts(isWhole ? entries : entries.slice(0, partSize)).map(part => html`<div class="part">${part.map(item)}</div>`)}
      </div>`
  }
  return defineScreen({
    window: 'framed',
    load: async () => {
      entries = await load()
      draw()
      await afterNextPaint()
      isWhole = true
    },
    view: () =>
      html`<div class="director_head">${pageHeader(tabs?.active ? labelWithContext(title(), tabs.labels()[tabs.active]) : title(), { id: 'txt_p_1' })} ${bar()}</div>${list()}`,
  })
}

export const usersScreen = directorList(tables.users)
export const accountsScreen = directorList(tables.accounts)
export const adsScreen = directorList(tables.ads)
export const onlineScreen = directorList(tables.online)
export const onlineTodayScreen = directorList(tables.today)
