// Creates the sample announcements and members of unions.
import { fillSlots, itemState } from '../../src/core/wire/items'
import { maxAttachments, tradeUnionKindForAccount, type UnionKind } from '../../src/core/wire/unions'
import type { Membership, StoredAnnouncement } from '../answers/unions'
import { dayMs } from '../dates'
import { findAdmin, firstUserId, guestId } from '../people'
import { goodsImageUrl } from '../web/goods'
import { documentUrl } from '../web/pages'
import { type AnnouncementSample, announcementSamples } from './announcementTexts'
import { samplePeople } from './people'

export const unionKinds = ['syndicatsD', 'syndicatsL'] as const

type People = ReturnType<typeof samplePeople>

const findUnions = ({ accounts }: People, unionKind: UnionKind) => accounts.filter(({ kind }) => kind === unionKind)

// ---- Announcements ----

/** The author is the union's administrator. */
export const createAnnouncement = (
  { title, text, style, state = itemState.published, photos = [], documents = [], hasFilm }: AnnouncementSample,
  people: Pick<People, 'users' | 'links'>,
  unionId: string,
  ageInDays = 0,
): Omit<StoredAnnouncement, 'id'> => ({
  title,
  text,
  style,
  state,
  account: unionId,
  user: findAdmin(people, unionId)!.id,
  photos: fillSlots(
    photos.map(name => goodsImageUrl(name)),
    maxAttachments,
  ),
  documents: documents.map(documentUrl),
  // The film doesn't exist. The address only makes the app show that the announcement has one.
  films: hasFilm ? [documentUrl(title)] : [],
  at: Date.now() - ageInDays * dayMs,
  views: 0,
})

const createAnnouncements = (people: People, unionKind: UnionKind) => {
  const { own, others } = announcementSamples[unionKind]
  // The first union belongs to the first sample user. The others take turns publishing.
  const [firstUnion, ...otherUnions] = findUnions(people, unionKind)
  return [
    ...own.map((sample, index) => createAnnouncement(sample, people, firstUnion!.id, index * 2)),
    ...others.map((sample, index) => {
      const union = otherUnions[index % otherUnions.length]!
      // An odd number of days, so that these appear between the announcements of the first union.
      return createAnnouncement(sample, people, union.id, index * 4 + 1)
    }),
  ]
}

// ---- Members ----

/** How an account is related to each of the three unions of its kind. */
type Relations = ('waiting' | 'member' | undefined)[]

/** The first sample user can still join one union, is a member of another, and waits for the third to accept the request. */
const firstUserRelations: Relations = [undefined, 'member', 'waiting']

/** The accounts of the other users take turns with these cases. */
const otherRelations: Relations[] = [
  ['member'],
  ['member', 'member'],
  ['member', undefined, 'member'],
  ['member'],
  ['waiting', 'waiting'],
]

const createMemberships = (people: People, unionKind: UnionKind) => {
  // Guests can't join any union.
  const candidates = people.accounts.filter(
    ({ id, kind }) => id !== guestId && tradeUnionKindForAccount(kind) === unionKind,
  )
  return findUnions(people, unionKind).flatMap((union, unionIndex) =>
    candidates.flatMap((account, index): Omit<Membership, 'id'>[] => {
      const user = findAdmin(people, account.id)!.id
      const relations = user === firstUserId ? firstUserRelations : otherRelations[index % otherRelations.length]!
      const relation = relations[unionIndex]
      if (!relation) return []
      // Each request is four days older than the one before.
      const at = Date.now() - index * 4 * dayMs
      return [{ union: union.id, account: account.id, user, waits: relation === 'waiting', at }]
    }),
  )
}

const addIds = <T>(items: T[], firstId: number) => items.map((item, index) => ({ ...item, id: `${firstId + index}` }))

// Ads, products and announcements can't share ids, because the commands for reviewing them only take an id.
export const sampleUnionNewsAndMembers = (): { news: StoredAnnouncement[]; members: Membership[] } => {
  const people = samplePeople()
  const news = unionKinds.flatMap(kind => createAnnouncements(people, kind))
  const members = unionKinds.flatMap(kind => createMemberships(people, kind))
  return { news: addIds(news, 701), members: addIds(members, 801) }
}
