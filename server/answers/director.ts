// The director's screens: counts and lists of users, accounts, and items that wait for review, such as ads.
import {
  accountRow,
  fetchPlatformStatisticsRequest,
  listAllAccountsRequest,
  listAllUsersRequest,
  listOnlineUsersRequest,
  listUsersOfLast24HoursRequest,
  listWaitingAdsRequest,
  onlineRow,
  userRow,
  waitingAdRow,
} from '../../src/core/wire/director'
import { activation } from '../../src/core/wire/enteredAccount'
import { cityName } from '../countries'
import { formatDate, formatDateTime } from '../dates'
import { type Context, registerHandler } from '../handlers'
import { type AccountLink, findAdmin, fullName, guestId, type User } from '../people'
import { isPlatformDirector } from '../requesters'
import { pickTranslation, type Translations } from '../translations'
import type { World } from '../world'
import { itemsInReview } from './reviews'

const formatTime = (time: number) => (time ? formatDateTime(time) : '–')

/** All users except the one that guests share. */
const realUsersOf = ({ users }: World) => users.filter(({ id }) => id !== guestId)

/** All accounts with their administrator, except the one that guests share. */
const accountsWithAdmin = (world: World) =>
  world.accounts.flatMap(account => {
    const admin = findAdmin(world, account.id)
    return admin && account.id !== guestId ? [{ ...account, admin }] : []
  })

registerHandler(fetchPlatformStatisticsRequest, isPlatformDirector, (_, { world }) => {
  const accounts = accountsWithAdmin(world)
  const countOfKind = (kind: string) => String(accounts.filter(account => account.kind === kind).length)
  return {
    counts: {
      users: String(realUsersOf(world).length),
      fournisseur: countOfKind('fournisseur'),
      bonne_occasion: countOfKind('bonne_occasion'),
      dentiste: countOfKind('dentiste'),
      laboratoire_dentaire: countOfKind('laboratoire_dentaire'),
      orthodontiste: countOfKind('orthodontiste'),
      chirurgien_dentiste: countOfKind('chirurgien_dentiste'),
      activations: String(accounts.filter(({ state }) => state === activation.pending).length),
      ads: String(itemsInReview(world).length),
    },
  }
})

// These values fill the fields that the app doesn't display.
const defaultUserRow = userRow.read('')
const defaultAccountRow = accountRow.read('')
const defaultWaitingAdRow = waitingAdRow.read('')
const defaultOnlineRow = onlineRow.read('')

registerHandler(listAllUsersRequest, isPlatformDirector, (_, { world }) => ({
  rows: realUsersOf(world).map(user => ({
    ...defaultUserRow,
    id: user.id,
    name: fullName(user),
    registered: user.created,
    phone: user.phone,
    city: cityName(world, user.city),
    district: user.district,
    entered: formatTime(user.entered),
  })),
}))

registerHandler(listAllAccountsRequest, isPlatformDirector, (_, { world }) => ({
  rows: accountsWithAdmin(world).map(({ id, created, admin, name, kind, phones, city }) => ({
    ...defaultAccountRow,
    id,
    created,
    userName: fullName(admin),
    name,
    kind,
    phone: phones[0] ?? '',
    city: cityName(world, city),
  })),
}))

// The list also contains products and announcements.
registerHandler(listWaitingAdsRequest, isPlatformDirector, (_, { world }) => ({
  rows: itemsInReview(world).map(({ item }) => {
    const account = world.accounts.find(({ id }) => id === item.account)
    const author = world.users.find(({ id }) => id === item.user)
    return {
      ...defaultWaitingAdRow,
      id: item.id,
      date: formatDate(item.at),
      accountName: account?.name ?? '',
      userName: fullName(author),
      // Only ads have a city of their own. Products and announcements belong to the city of their account.
      city: 'city' in item ? String(item.city) : (account?.city ?? ''),
      photo: item.photos.find(Boolean) ?? '',
      accountKind: account?.kind ?? '',
      // The app expects a kind of account in this field. It displays "bonne_occasion" as "Ads".
      adKind: 'bonne_occasion',
    }
  }),
}))

const roleNames: Record<AccountLink['role'], Translations> = {
  admin: { fr: 'Administrateur', ar: 'المدير', en: 'Administrator' },
  user: { fr: 'Superviseur', ar: 'مشرف', en: 'Supervisor' },
}

/** Returns the user with the account that is open on their latest phone, or else with their default account. */
const activeUserRow = (user: User, { world, language }: Context) => {
  const openLinkId = user.sessions.at(-1)?.link
  const accountLink = world.links.find(({ id }) => id === (openLinkId || user.defaultLink))
  const account = world.accounts.find(({ id }) => id === accountLink?.account)
  return {
    ...defaultOnlineRow,
    user: user.id,
    entered: formatTime(user.entered),
    seen: formatTime(user.seen),
    info: [cityName(world, user.city), user.district].filter(Boolean).join(' / '),
    account: account?.name ?? '',
    kind: account?.kind ?? 'vide',
    role: accountLink ? pickTranslation(roleNames[accountLink.role], language) : '',
  }
}

const usersActiveWithin = (minutes: number) => (_: unknown, context: Context) => {
  const since = Date.now() - minutes * 60_000
  const activeUsers = realUsersOf(context.world)
    .filter(({ seen }) => seen > since)
    .sort((a, b) => b.seen - a.seen)
  return { rows: activeUsers.map(user => activeUserRow(user, context)) }
}

registerHandler(listOnlineUsersRequest, isPlatformDirector, usersActiveWithin(5))
registerHandler(listUsersOfLast24HoursRequest, isPlatformDirector, usersActiveWithin(24 * 60))
