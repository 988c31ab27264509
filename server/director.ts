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
} from '../src/core/wire/director'
import { formatDate, itemsInReview } from './items'
import { type AccountLink, findAdmin, fullName, type User } from './people'
import { type Context, registerHandler } from './platform'
import { isPlatformDirector } from './rights'
import { findCity } from './startup'
import type { World } from './world'

const dateTime = new Intl.DateTimeFormat('fr', { dateStyle: 'short', timeStyle: 'short' })
const formatTime = (time: number) => (time ? dateTime.format(time) : '–')

/** Returns all users except the one that guests share. */
const realUsersOf = ({ users, startup }: World) => users.filter(({ id }) => id !== startup.guest.user)

/**
 * Returns all accounts that have an administrator, together with the administrator. Leaves out the account that guests share.
 */
const accountsWithAdmin = (world: World) => {
  return world.accounts.flatMap(account => {
    const admin = findAdmin(world, account.id)
    const isGuestAccount = admin?.id === world.startup.guest.user
    return admin && !isGuestAccount ? [{ ...account, admin }] : []
  })
}

// Counts the users, the accounts of most kinds, the accounts that wait for activation, and the items that wait for review.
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
      activations: String(accounts.filter(({ state }) => state === '0').length),
      ads: String(itemsInReview(world).length),
    },
  }
})

// Default values for the rows of the lists. They fill the fields that the app doesn't display.
const defaultUserRow = userRow.read('')
const defaultAccountRow = accountRow.read('')
const defaultWaitingAdRow = waitingAdRow.read('')
const defaultOnlineRow = onlineRow.read('')

// Lists all users.
registerHandler(listAllUsersRequest, isPlatformDirector, (_, { world }) => {
  return {
    LISTEINFO: realUsersOf(world).map(user => ({
      ...defaultUserRow,
      id: user.id,
      name: fullName(user),
      registered: user.created,
      phone: user.phone,
      city: findCity(world, user.city)?.label ?? '',
      district: user.district,
      entered: formatTime(user.entered),
    })),
  }
})

// Lists all accounts.
registerHandler(listAllAccountsRequest, isPlatformDirector, (_, { world }) => {
  return {
    LISTEINFO: accountsWithAdmin(world).map(({ id, created, admin, name, kind, phones, city }) => ({
      ...defaultAccountRow,
      id,
      created,
      userName: fullName(admin),
      name,
      kind,
      phone: phones[0] ?? '',
      city: findCity(world, city)?.label ?? '',
    })),
  }
})

// Lists the ads, products and announcements that wait for review.
registerHandler(listWaitingAdsRequest, isPlatformDirector, (_, { world }) => {
  return {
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
  }
})

// ---- Users online ----

const roles: Record<string, Record<'admin' | 'user', string>> = {
  fr: { admin: 'Administrateur', user: 'Superviseur' },
  ar: { admin: 'المدير', user: 'مشرف' },
  en: { admin: 'Administrator', user: 'Supervisor' },
}

/** Sent as the kind of account for users who have no open or default account. */
const noAccountKind = 'vide'

const roleName = (role: AccountLink['role'], language: string) => (roles[language] ?? roles.fr)?.[role] ?? ''

/**
 * Returns the row for an active user, with the account that is open on their latest phone. If no account is open, the row
 * contains their default account.
 */
const activeUserRow = (user: User, { world, language }: Context) => {
  const openLinkId = user.sessions.at(-1)?.link
  const accountLink = world.links.find(({ id }) => id === (openLinkId || user.defaultLink))
  const account = world.accounts.find(({ id }) => id === accountLink?.account)
  return {
    ...defaultOnlineRow,
    user: user.id,
    entered: formatTime(user.entered),
    seen: formatTime(user.seen),
    info: [findCity(world, user.city)?.label, user.district].filter(Boolean).join(' / '),
    account: account?.name ?? '',
    kind: account?.kind ?? noAccountKind,
    role: accountLink ? roleName(accountLink.role, language) : '',
  }
}

/** Creates a handler that lists the users who were active in the last `minutes` minutes, the latest first. */
const usersActiveWithin = (minutes: number) => (_: unknown, context: Context) => {
  const since = Date.now() - minutes * 60_000
  const activeUsers = realUsersOf(context.world)
    .filter(({ seen }) => seen > since)
    .sort((a, b) => b.seen - a.seen)
  return { rows: activeUsers.map(user => activeUserRow(user, context)) }
}

registerHandler(listOnlineUsersRequest, isPlatformDirector, usersActiveWithin(5))
registerHandler(listUsersOfLast24HoursRequest, isPlatformDirector, usersActiveWithin(24 * 60))
