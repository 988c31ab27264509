// Creates the sample announcements and members of unions.
import { fillSlots, type ItemState, itemState } from '../src/core/wire/items'
import { maxAttachments, tradeUnionKindForAccount, type UnionKind } from '../src/core/wire/unions'
import { type AnnouncementSample, announcementSamples } from './announcementSamples'
import { hourMs } from './dates'
import { documentUrl } from './documents'
import { goodsImageUrl } from './goods'
import { addIds } from './ids'
import type { Item } from './items'
import { findAdmin, firstUserId, guestId } from './people'
import { samplePeople } from './peopleSamples'
import type { Membership, StoredAnnouncement } from './unions'

export const unionKinds = ['syndicatsD', 'syndicatsL'] as const

// The first ids of the sample data. Ads, products and announcements can't share ids, because the commands for reviewing them
// only take an id.
const firstAnnouncementId = 701
const firstMembershipId = 801

/** The states of the first user's unpublished announcements, by their index in the list. */
const ownStates: Record<number, ItemState> = { 0: itemState.inReview, 2: itemState.draft }

interface Publication extends Pick<Item, 'account' | 'user' | 'state'> {
  ageInHours: number
  views: number
}

export const createAnnouncement = (
  { title, text, style, photos = [], documents = [], hasFilm }: AnnouncementSample,
  { ageInHours, views, ...authorAndState }: Publication,
): Omit<StoredAnnouncement, 'id'> => ({
  title,
  text,
  style,
  ...authorAndState,
  photos: fillSlots(
    photos.map(name => goodsImageUrl(name)),
    maxAttachments,
  ),
  documents: documents.map(documentUrl),
  // The film doesn't exist. The address only makes the app show that the announcement has one.
  films: hasFilm ? [`/documents/${encodeURIComponent(title)}`] : [],
  at: Date.now() - ageInHours * hourMs,
  views,
})

type People = ReturnType<typeof samplePeople>

const findUnions = ({ accounts }: People, unionKind: UnionKind) => accounts.filter(({ kind }) => kind === unionKind)

/**
 * How the first sample user is related to the three unions of each kind. The relations differ, so that developers can see every
 * case: the user can still join the first union, is a member of the second, and waits for the third to accept the request.
 */
const firstUserRelations: ('waiting' | 'member' | undefined)[] = [undefined, 'member', 'waiting']

const inventRelation = (userId: string, accountIndex: number, unionIndex: number) => {
  if (userId === firstUserId) return firstUserRelations[unionIndex]
  // All other accounts have asked to join the first union. Two thirds have also asked to join the second or the third one.
  const additionalUnionIndex = accountIndex % 3
  const hasAskedToJoin = unionIndex === 0 || unionIndex === additionalUnionIndex
  if (!hasAskedToJoin) return undefined
  const isStillWaiting = accountIndex % 5 === 4
  return isStillWaiting ? 'waiting' : 'member'
}

const createMemberships = (people: People, unionKind: UnionKind) => {
  // Guests can't join any union.
  const candidates = people.accounts.filter(
    ({ id, kind }) => id !== guestId && tradeUnionKindForAccount(kind) === unionKind,
  )
  return findUnions(people, unionKind).flatMap((union, unionIndex) =>
    candidates.flatMap((account, index): Omit<Membership, 'id'>[] => {
      const user = findAdmin(people, account.id)!.id
      const relation = inventRelation(user, index, unionIndex)
      if (!relation) return []
      // The requests are spread over months.
      const at = Date.now() - (index * 91 + unionIndex * 7 + 3) * hourMs
      return [{ union: union.id, account: account.id, user, waits: relation === 'waiting', at }]
    }),
  )
}

const createAnnouncements = (people: People, unionKind: UnionKind) => {
  const { own, others } = announcementSamples[unionKind]
  // The first union belongs to the first sample user. The others take turns publishing.
  const [firstUsersUnion, ...otherUnions] = findUnions(people, unionKind)
  const ownAnnouncements = own.map((sample, index) =>
    createAnnouncement(sample, {
      account: firstUsersUnion!.id,
      user: firstUserId,
      state: ownStates[index] ?? itemState.published,
      // The newest is five hours old. Each of the others is 53 hours older than the one before, so that the times of day
      // differ.
      ageInHours: 5 + index * 53,
      views: index * 17,
    }),
  )
  const otherAnnouncements = others.map((sample, index) => {
    const { id } = otherUnions[index % otherUnions.length]!
    // In the sample data, unions of other users have the same id as their administrator.
    const author = { account: id, user: id, state: itemState.published }
    // Some announcements of the first sample user's union appear between these.
    return createAnnouncement(sample, { ...author, ageInHours: 32 + index * 133, views: 9 + index * 42 })
  })
  return [...ownAnnouncements, ...otherAnnouncements]
}

export const sampleUnionNewsAndMembers = (): { news: StoredAnnouncement[]; members: Membership[] } => {
  const people = samplePeople()
  const news = unionKinds.flatMap(kind => createAnnouncements(people, kind))
  const members = unionKinds.flatMap(kind => createMemberships(people, kind))
  return { news: addIds(news, firstAnnouncementId), members: addIds(members, firstMembershipId) }
}
