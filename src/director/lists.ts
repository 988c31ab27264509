// The director's lists of users, accounts, ads and online users. Each is loaded with one request.
import { html } from 'lit-html'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { sendRequest } from '../core/request/sendRequest'
import { everywhere } from '../core/wire/ads'
import { textOrVide } from '../core/wire/codec'
import {
  listAllAccountsRequest,
  listAllUsersRequest,
  listOnlineUsersRequest,
  listUsersOfLast24HoursRequest,
  listWaitingAdsRequest,
} from '../core/wire/director'
import { accountKindText, type DirectorList, listScreen } from './listScreen'

/** Options for requests that only the director may send. If the servers refuse one, the app logs the user out of the account. */
const onlyForDirector = { unexpectedCodeAction: 'leaveAccount' } as const

/** `<bdi>` keeps the text readable if the name contains a character that reverses the direction of writing. */
const joinNameAndText = (name: string, separator: string, text: string) => {
  if (!name || !text) return name || text
  return html`${name}${separator}<bdi>${text}</bdi>`
}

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
    heading: `${registered} - ${name}`,
    lines: [textOrVide.read(phone), joinNonEmpty(' / ', city, district)],
    note: html`${localized(lastLogin)} : <bdi>${entered}</bdi>`,
  }))
})

export const accountsScreen = listOfAllUsersOrAccounts(1, async () => {
  const { rows } = await sendRequest(listAllAccountsRequest, () => ({}), onlyForDirector)
  return rows.map(({ id, kind, created, name, userName, phone, city }) => ({
    id,
    accountKind: kind,
    heading: `${created} - ${name}`,
    lines: [joinNameAndText(userName, ' - ', textOrVide.read(phone)), city],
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
      heading: joinNameAndText(accountName, '  /  ', userName),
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
        accountKind: kind,
        // The kind is "vide" for users who haven't logged in to an account yet.
        heading: kind === 'vide' ? '' : joinNameAndText(account, ' - ', role),
        lines: [entered, seen],
        note: info,
      }))
    },
  })

export const onlineScreen = onlineUsersScreen(0, listOnlineUsersRequest)
export const onlineTodayScreen = onlineUsersScreen(1, listUsersOfLast24HoursRequest)
