// What the director sees: the platform's own people and accounts, counted and listed.
import {
  Administration_p1_AutoLoding,
  Administration_p2_compte,
  Administration_p2_user,
  Administration_p3_Advertisinguser,
  Administration_p4_Online,
  Administration_p4_Online24h,
  accountRow,
  onlineRow,
  userRow,
  waitingAdRow,
} from '../src/core/wire/director'
import { formatDate, waitingItems } from './items'
import { fullName } from './people'
import { type Context, handle } from './platform'
import { isPlatformDirector } from './rights'
import { findCity } from './startup'
import type { World } from './world'

const moment = new Intl.DateTimeFormat('fr', { dateStyle: 'short', timeStyle: 'short' })
const momentOf = (time: number) => (time ? moment.format(time) : '–')

/** Guests are nobody's, and so is the account that they look into. */
const peopleOf = ({ users, startup }: World) => users.filter(({ id }) => id !== startup.guest.user)

const accountsOf = (world: World) => {
  const people = new Map(peopleOf(world).map(user => [user.id, user]))
  const owners = new Map(world.links.filter(({ role }) => role === 'admin').map(({ account, user }) => [account, user]))
  return world.accounts.flatMap(account => {
    const owner = people.get(owners.get(account.id) ?? '')
    return owner ? [{ ...account, owner }] : []
  })
}

handle(Administration_p1_AutoLoding, isPlatformDirector, (_, { world }) => {
  const accounts = accountsOf(world)
  const count = (kind: string) => String(accounts.filter(account => account.kind === kind).length)
  return {
    counts: {
      users: String(peopleOf(world).length),
      fournisseur: count('fournisseur'),
      bonne_occasion: count('bonne_occasion'),
      dentiste: count('dentiste'),
      laboratoire_dentaire: count('laboratoire_dentaire'),
      orthodontiste: count('orthodontiste'),
      chirurgien_dentiste: count('chirurgien_dentiste'),
      activations: String(accounts.filter(({ state }) => state === '0').length),
      ads: String(waitingItems(world).length),
    },
  }
})

// What no list shows stays here.

handle(Administration_p2_user, isPlatformDirector, (_, { world }) => {
  return {
    LISTEINFO: peopleOf(world).map(user => ({
      ...userRow.read(''),
      id: user.id,
      name: fullName(user),
      registered: user.created,
      phone: user.phone,
      city: findCity(world, user.city)?.label ?? '',
      district: user.district,
      entered: momentOf(user.entered),
    })),
  }
})

handle(Administration_p2_compte, isPlatformDirector, (_, { world }) => {
  return {
    LISTEINFO: accountsOf(world).map(({ id, created, owner, name, kind, phones, city }) => ({
      ...accountRow.read(''),
      id,
      created,
      userName: fullName(owner),
      name,
      kind,
      phone: phones[0] ?? '',
      city: findCity(world, city)?.label ?? '',
    })),
  }
})

handle(Administration_p3_Advertisinguser, isPlatformDirector, (_, { world }) => {
  return {
    rows: waitingItems(world).map(({ item }) => {
      const account = world.accounts.find(({ id }) => id === item.account)
      const author = world.users.find(({ id }) => id === item.user)
      return {
        ...waitingAdRow.read(''),
        id: item.id,
        date: formatDate(item.at),
        accountName: account?.name ?? '',
        userName: fullName(author),
        // Products are sold, and announcements made, where their account is.
        city: 'city' in item ? String(item.city) : (account?.city ?? ''),
        photo: item.photos.find(Boolean) ?? '',
        accountKind: account?.kind ?? '',
        adKind: 'bonne_occasion',
      }
    }),
  }
})

// ---- Who is there ----

const roles: Record<string, Record<'admin' | 'user', string>> = {
  fr: { admin: 'Administrateur', user: 'Superviseur' },
  ar: { admin: 'المدير', user: 'مشرف' },
  en: { admin: 'Administrator', user: 'Supervisor' },
}

/** Who was heard from within so many minutes, the last one first. */
const heardWithin =
  (minutes: number) =>
  (_: unknown, { world, language }: Context) => {
    const since = Date.now() - minutes * 60_000
    const there = peopleOf(world).filter(({ seen }) => seen > since)
    return {
      rows: there
        .sort((a, b) => b.seen - a.seen)
        .map(user => {
          const place = user.sessions.at(-1)?.link || user.defaultLink
          const link = world.links.find(({ id }) => id === place)
          const account = world.accounts.find(({ id }) => id === link?.account)
          return {
            ...onlineRow.read(''),
            user: user.id,
            entered: momentOf(user.entered),
            seen: momentOf(user.seen),
            info: [findCity(world, user.city)?.label, user.district].filter(Boolean).join(' / '),
            account: account?.name ?? '',
            kind: account?.kind ?? 'vide',
            role: link ? ((roles[language] ?? roles.fr)?.[link.role] ?? '') : '',
          }
        }),
    }
  }

handle(Administration_p4_Online, isPlatformDirector, heardWithin(5))
handle(Administration_p4_Online24h, isPlatformDirector, heardWithin(24 * 60))
