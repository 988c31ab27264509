// Unions: what they announce, who is a member, and who wants to be.

import { itemGoneCode } from '../src/core/wire/responseCodes'
import { unionRights } from '../src/core/wire/rights'
import {
  type Announcement,
  alreadyRequestedCode,
  announcementVerbs,
  joinableUnionKind,
  maxAttachments,
  type NewsRow,
  SYNDICATS_Anonncelist,
  SYNDICATS_Anonncelist_myarticle_afiche,
  SYNDICATS_actualiteslist,
  SYNDICATS_SyndicatsDL_List,
  SYNDICATS_SyndicatsDL_ListWaiting,
  SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE,
  SYNDICATS_SyndicatsDL_Recherche,
  SYNDICATS_syndicatslist,
  SYNDICATS_syndicatslist_addAbonne,
  type UnionKind,
} from '../src/core/wire/unions'
import { terminalCommands } from './commands'
import { documentUrl } from './documents'
import { type GoodsDrawing, goodsImageUrl } from './goods'
import { formatDate, handleItems, type Item, ownItem } from './items'
import { newsSamples } from './newsSamples'
import { type Account, authorOrAdminId, fullName, isCalled, newId, samplePeople } from './people'
import { denied, done, handle, type Member } from './platform'
import { isProfessionalWith, isUnion } from './rights'
import { cityOf } from './startup'
import type { World } from './world'

interface News extends Item {
  text: string
  style: string
  documents: string[]
  films: string[]
  views: number
}

interface Membership {
  id: string
  union: string
  account: string
  /** Who asked for it. */
  user: string
  waits: boolean
  at: number
}

const hour = 3_600_000
const pageSize = 8

const places = (addresses: string[]) => Array.from({ length: maxAttachments }, (_, at) => addresses[at] ?? '')

/** The newest ones of the person's own unions are on their way to publication. */
const states = { 0: 'n', 2: 'e' } as const

const sampleNews = (kind: UnionKind, unions: Account[]) => {
  const [own, ...others] = unions as [Account, ...Account[]]
  const { own: ownSamples, others: otherSamples } = newsSamples[kind]
  const all = [
    ...ownSamples.map((sample, at) => ({ sample, at, union: own })),
    ...otherSamples.map((sample, at) => ({ sample, at: at * 2.5 + 0.5, union: others[at % others.length] ?? own })),
  ]
  return all.map(
    ({ sample: { title, text, style, photos = [], documents = [], film }, at, union }): Omit<News, 'id'> => ({
      title,
      text,
      style,
      account: union.id,
      user: union === own ? '1' : union.id,
      state: union === own && Object.hasOwn(states, at) ? states[at as 0 | 2] : 'y',
      photos: places(photos.map((name: GoodsDrawing) => goodsImageUrl(name))),
      documents: places(documents.map(documentUrl)),
      films: film ? [`/documents/${encodeURIComponent(title)}`] : [],
      at: Date.now() - (at * 53 + 5) * hour,
      views: Math.round(at * 17),
    }),
  )
}

/**
 * Everybody of its kind is in a union or wants to be. The person who tries the app is a member of the second one, waits
 * for the third, and can still join the first.
 */
const sampleMembers = (unions: Account[], professionals: Account[]) =>
  unions.flatMap((union, turn) =>
    professionals.flatMap((account, at): Omit<Membership, 'id'>[] => {
      const isOwn = Number(account.id) < 100
      if (isOwn ? turn === 0 : turn > 0 && at % 3 !== turn) return []
      return [
        {
          union: union.id,
          account: account.id,
          user: isOwn ? '1' : account.id,
          waits: isOwn ? turn === 2 : at % 5 === 4,
          at: Date.now() - (at * 91 + turn * 7 + 3) * hour,
        },
      ]
    }),
  )

export const sampleUnions = () => {
  const { accounts } = samplePeople()
  const numbered = <T>(from: number, items: T[]) => items.map((item, at) => ({ ...item, id: `${from + at}` }))
  const kinds = (['syndicatsD', 'syndicatsL'] as const).map(kind => ({
    kind,
    unions: accounts.filter(account => account.kind === kind),
    professionals: accounts.filter(account => joinableUnionKind(account.kind) === kind && account.id !== '100'),
  }))
  return {
    news: numbered(
      701,
      kinds.flatMap(({ kind, unions }) => sampleNews(kind, unions)),
    ) as News[],
    members: numbered(
      801,
      kinds.flatMap(({ unions, professionals }) => sampleMembers(unions, professionals)),
    ) as Membership[],
  }
}

// ---- Who asks ----

const reads = isProfessionalWith(unionRights.enter)
/** Professionals see the unions of their kind. */
const ofTheirKind = (asker: Member, { kind }: { kind: string }) =>
  joinableUnionKind(asker.account.kind) === kind && reads(asker)

const accountOf = ({ accounts }: World, id: string) => accounts.find(account => account.id === id)

const personOf = ({ users }: World, id: string) => {
  const user = users.find(user => user.id === id)
  return { name: fullName(user), avatar: user?.avatar ?? '' }
}

const iconOf = ({ icon, kind }: Account) => icon || `photo/typeboutique/${kind}.webp`

/** The newest first. What came since the first page would shift the next ones. */
const pageOf = <Row extends { at: number }>(rows: Row[], { offset, anchor }: { offset: string; anchor: string }) => {
  const isFirst = offset === 'n'
  const known = rows.filter(({ at }) => isFirst || at <= Number(anchor)).sort((one, other) => other.at - one.at)
  const from = isFirst ? 0 : Number(offset) || 0
  return known.slice(from, from + pageSize)
}

// ---- Announcements ----

const rowOf = (world: World, news: News): NewsRow & { state: string } => {
  const union = accountOf(world, news.account)
  return {
    ...news,
    kind: union?.kind ?? '',
    date: formatDate(news.at),
    time: String(news.at),
    description: news.text,
    avatar: union ? iconOf(union) : '',
    union: union?.name ?? '',
    photo: news.photos.find(Boolean) ?? '',
    document: news.documents.find(Boolean) ?? '',
    film: news.films[0] ?? '',
  }
}

handle(SYNDICATS_Anonncelist, isUnion, (paging, { world, asker }) => ({
  rows: pageOf(
    world.unions.news.filter(({ account }) => account === asker.account.id),
    paging,
  ).map(news => rowOf(world, news)),
}))

handle(SYNDICATS_actualiteslist, ofTheirKind, ({ kind, ...paging }, { world }) => {
  const published = world.unions.news.filter(
    ({ state, account }) => state === 'y' && accountOf(world, account)?.kind === kind,
  )
  const shown = pageOf(published, paging)
  for (const news of shown) news.views++
  return { rows: shown.map(news => rowOf(world, news)) }
})

handle(SYNDICATS_Anonncelist_myarticle_afiche, isUnion, ({ id }, { world, asker }) => {
  const news = ownItem(asker, world.unions.news, id)
  const union = news && accountOf(world, news.account)
  if (!news || !union) return {}
  const announcement: Announcement = {
    ...news,
    date: formatDate(news.at),
    account: union.name,
    author: personOf(world, news.user).name,
    kind: union.kind,
    phone: union.phones[0] ?? '',
    whatsapp: '',
    description: news.text,
    ownerAccount: news.account,
    ownerUser: news.user,
  }
  return { announcement }
})

handleItems(announcementVerbs, {
  publishes: isUnion,
  itemsOf: ({ unions }) => unions.news,
  remove: ({ unions }, news) => {
    unions.news = unions.news.filter(other => other !== news)
  },
  word: 'ANONNCE',
  ownPage: () => 'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche',
  // Its page shows them whatever its state, and takes others there too.
  photosIn: ['e', 'n', 'y'],
})

// ---- Members ----

/** Each with the person who stands for the account now. */
const membersOf = (world: World, { account }: Member, waits = false) =>
  world.unions.members
    .filter(member => member.union === account.id && member.waits === waits)
    .map(member => ({ ...member, user: authorOrAdminId(world, member) }))

const placeOf = (world: World, { account: id }: Membership) => {
  const account = accountOf(world, id)
  return [cityOf(world, account?.city)?.label, account?.district].filter(Boolean).join(' ')
}

handle(SYNDICATS_SyndicatsDL_List, isUnion, (paging, { world, asker }) => ({
  rows: pageOf(membersOf(world, asker), paging).map(member => ({
    ...member,
    ...personOf(world, member.user),
    place: placeOf(world, member),
    time: String(member.at),
  })),
}))

handle(SYNDICATS_SyndicatsDL_Recherche, isUnion, ({ text }, { world, asker }) => {
  const found = membersOf(world, asker)
    .map(member => ({ ...member, ...personOf(world, member.user) }))
    .filter(({ name }) => isCalled(name, text))
  return {
    members: found.map(member => ({
      ...member,
      phone: accountOf(world, member.account)?.phones[0] ?? '',
      place: placeOf(world, member),
      date: formatDate(member.at),
    })),
  }
})

handle(SYNDICATS_SyndicatsDL_ListWaiting, isUnion, (_, { world, asker }) => ({
  requests: membersOf(world, asker, true).map(member => ({
    id: member.id,
    city: cityOf(world, accountOf(world, member.account)?.city)?.label ?? '',
    date: formatDate(member.at),
    name: personOf(world, member.user).name,
  })),
}))

handle(SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE, isUnion, ({ id }, { world, asker }) => {
  const member = world.unions.members.find(member => member.id === id && member.union === asker.account.id)
  if (!member) return { code: itemGoneCode }
  member.waits = false
  return done
})

// ---- Joining ----

const membership = ({ unions }: World, union: string, { account }: Member) =>
  unions.members.find(member => member.union === union && member.account === account.id)

handle(SYNDICATS_syndicatslist, ofTheirKind, ({ kind }, { world, asker }) => {
  return {
    unions: world.accounts
      .filter(account => account.kind === kind && account.state === '1')
      .map((union, at) => {
        const member = membership(world, union.id, asker)
        return {
          // Accounts join an account, and not its entry in the list.
          id: `${at + 1}`,
          account: union.id,
          name: union.name,
          icon: iconOf(union),
          members: String(world.unions.members.filter(member => member.union === union.id && !member.waits).length),
          membership: member ? (member.waits ? '1' : '2') : '0',
        }
      }),
  }
})

handle(SYNDICATS_syndicatslist_addAbonne, ofTheirKind, ({ kind, union: id }, { world, asker }) => {
  const { user, account } = asker
  if (accountOf(world, id)?.kind !== kind) return denied
  if (membership(world, id, asker)) return { code: alreadyRequestedCode }
  const request = { union: id, account: account.id, user: user.id, waits: true, at: Date.now() }
  world.unions.members.push({ id: newId(world), ...request })
  return done
})

// ---- The terminal ----

terminalCommands.add(
  'announce',
  '[text] – lets the unions of both kinds publish an announcement',
  ({ world }, words) => {
    const title = words.join(' ') || 'Réunion ce soir'
    for (const kind of ['syndicatsD', 'syndicatsL']) {
      const union = world.accounts.find(account => account.kind === kind && account.state === '1')
      if (!union) continue
      const rest = { photos: places([]), documents: places([]), films: [], views: 0 }
      const owner = world.links.find(({ account, role }) => account === union.id && role === 'admin')?.user ?? ''
      const item = { id: newId(world), title, text: title, style: '4', account: union.id, user: owner, at: Date.now() }
      world.unions.news.push({ ...item, ...rest, state: 'y' })
    }
    return 'Published.'
  },
)
