// Unions: they publish announcements, and laboratories and practices can join them.
import { itemState } from '../../src/core/wire/items'
import { itemGoneCode } from '../../src/core/wire/responseCodes'
import { unionRights } from '../../src/core/wire/rights'
import {
  type Announcement,
  acceptUnionApplicantRequest,
  alreadyRequestedCode,
  announcementRequests,
  askToJoinUnionRequest,
  fetchOwnAnnouncementRequest,
  listOwnAnnouncementsRequest,
  listUnionApplicantsRequest,
  listUnionMembersRequest,
  listUnionNewsRequest,
  listUnionsRequest,
  type NewsRow,
  searchUnionMembersRequest,
  tradeUnionKindForAccount,
} from '../../src/core/wire/unions'
import { cityName } from '../countries'
import { formatDate } from '../dates'
import { doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler, selectPage } from '../handlers'
import { type Account, authorIdOrElseAdminId, fullName, isActive, matchesName } from '../people'
import { isPracticeOrLaboratoryWith, isUnion, type Member } from '../requesters'
import { createAnnouncement, unionKinds } from '../samples/unions'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import { findItemOfAccount, type Item, registerItemHandlers } from './items'

export interface StoredAnnouncement extends Item {
  text: string
  /** The style of the announcement's card. */
  style: string
  documents: string[]
  films: string[]
  views: number
}

/** The membership of an account in a union, or its request to join. */
export interface Membership {
  id: string
  union: string
  account: string
  /** The user who has sent the request. */
  user: string
  /** True until the union accepts the request. */
  waits: boolean
  at: number
}

const pageSize = 8

const firstAttachment = (slots: string[]) => slots.find(url => url !== '') ?? ''

// ---- Access ----

const canSeeUnions = isPracticeOrLaboratoryWith(unionRights.enter)

/** Professionals only see the unions that their account can join. */
const canSeeUnionsOfKind = (requester: Member, { kind }: { kind: string }) =>
  tradeUnionKindForAccount(requester.account.kind) === kind && canSeeUnions(requester)

// ---- Announcements ----

const findAccount = ({ accounts }: World, id: string) => accounts.find(account => account.id === id)

const unionIcon = ({ icon, kind }: Account) => icon || `photo/typeboutique/${kind}.webp`

const announcementRow = (world: World, announcement: StoredAnnouncement): NewsRow & { state: string } => {
  const union = findAccount(world, announcement.account)
  return {
    ...announcement,
    kind: union?.kind ?? '',
    date: formatDate(announcement.at),
    // The app sends the first row's `time` back when it requests the next page, so that newer announcements are left out.
    time: String(announcement.at),
    description: announcement.text,
    avatar: union ? unionIcon(union) : '',
    union: union?.name ?? '',
    photo: firstAttachment(announcement.photos),
    document: firstAttachment(announcement.documents),
    film: firstAttachment(announcement.films),
  }
}

registerHandler(listOwnAnnouncementsRequest, isUnion, (paging, { world, requester }) => {
  const ownAnnouncements = world.unions.news.filter(({ account }) => account === requester.account.id)
  const page = selectPage(ownAnnouncements, ({ at }) => at, paging, pageSize)
  return { rows: page.map(announcement => announcementRow(world, announcement)) }
})

registerHandler(listUnionNewsRequest, canSeeUnionsOfKind, ({ kind, ...paging }, { world }) => {
  const published = world.unions.news.filter(
    ({ state, account }) => state === itemState.published && findAccount(world, account)?.kind === kind,
  )
  const page = selectPage(published, ({ at }) => at, paging, pageSize)
  for (const announcement of page) announcement.views++
  return { rows: page.map(announcement => announcementRow(world, announcement)) }
})

registerHandler(fetchOwnAnnouncementRequest, isUnion, ({ id }, { world, requester }) => {
  const stored = findItemOfAccount(requester, world.unions.news, id)
  const union = stored && findAccount(world, stored.account)
  if (!stored || !union) return {}
  const announcement: Announcement = {
    ...stored,
    date: formatDate(stored.at),
    account: union.name,
    author: fullName(world.users.find(user => user.id === stored.user)),
    kind: union.kind,
    phone: union.phones[0] ?? '',
    whatsapp: '',
    description: stored.text,
    ownerAccount: stored.account,
    ownerUser: stored.user,
  }
  return { announcement }
})

registerItemHandlers(announcementRequests, {
  canPublish: isUnion,
  getItems: ({ unions }) => unions.news,
  deleteItem: ({ unions }, deleted) => {
    unions.news = unions.news.filter(announcement => announcement !== deleted)
  },
  screenParamsKind: 'ANONNCE',
  notificationScreen: () => 'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche',
  // Unions can change an announcement's photos in every state.
  photoStates: Object.values(itemState),
})

// ---- Members ----

/** Includes requests to join the union. The requester's account is the union itself. */
const ownMemberships = (world: World, { account: unionAccount }: Member) =>
  world.unions.members
    .filter(({ union }) => union === unionAccount.id)
    .map(membership => {
      // The user who asked to join or, if they can no longer open the account, its administrator.
      const representativeId = authorIdOrElseAdminId(world, membership)
      const user = world.users.find(({ id }) => id === representativeId)
      return { ...membership, user: representativeId, name: fullName(user), avatar: user?.avatar ?? '' }
    })

const acceptedMembers = (world: World, requester: Member) =>
  ownMemberships(world, requester).filter(({ waits }) => !waits)

const cityOfMember = (world: World, { account }: Membership) => cityName(world, findAccount(world, account)?.city)

const placeOfMember = (world: World, membership: Membership) => {
  const district = findAccount(world, membership.account)?.district
  return [cityOfMember(world, membership), district].filter(Boolean).join(' ')
}

registerHandler(listUnionMembersRequest, isUnion, (paging, { world, requester }) => ({
  rows: selectPage(acceptedMembers(world, requester), ({ at }) => at, paging, pageSize).map(member => ({
    ...member,
    place: placeOfMember(world, member),
    time: String(member.at),
  })),
}))

registerHandler(searchUnionMembersRequest, isUnion, ({ text }, { world, requester }) => ({
  members: acceptedMembers(world, requester)
    .filter(({ name }) => matchesName(name, text))
    .map(member => ({
      ...member,
      phone: findAccount(world, member.account)?.phones[0] ?? '',
      place: placeOfMember(world, member),
      date: formatDate(member.at),
    })),
}))

registerHandler(listUnionApplicantsRequest, isUnion, (_, { world, requester }) => {
  const applicants = ownMemberships(world, requester).filter(({ waits }) => waits)
  return {
    applicants: applicants.map(applicant => ({
      id: applicant.id,
      city: cityOfMember(world, applicant),
      date: formatDate(applicant.at),
      name: applicant.name,
    })),
  }
})

registerHandler(acceptUnionApplicantRequest, isUnion, ({ id }, { world, requester }) => {
  const request = world.unions.members.find(item => item.id === id && item.union === requester.account.id)
  if (!request) return { code: itemGoneCode, ...nothingToDoResponse }
  request.waits = false
  return doneResponse
})

// ---- Joining ----

const findMembership = ({ unions }: World, unionId: string, { account }: Member) =>
  unions.members.find(membership => membership.union === unionId && membership.account === account.id)

const membershipState = (membership?: Membership) => {
  if (!membership) return 'notMember'
  return membership.waits ? 'requested' : 'member'
}

registerHandler(listUnionsRequest, canSeeUnionsOfKind, ({ kind }, { world, requester }) => {
  const unions = world.accounts.filter(account => account.kind === kind && isActive(account))
  const countMembers = (unionId: string) =>
    world.unions.members.filter(({ union, waits }) => union === unionId && !waits).length
  return {
    unions: unions.map(union => ({
      // Differs from the id of the union's account. Requests to join the union contain the account's id.
      id: `1${union.id}`,
      account: union.id,
      name: union.name,
      icon: unionIcon(union),
      members: String(countMembers(union.id)),
      membership: membershipState(findMembership(world, union.id, requester)),
    })),
  }
})

registerHandler(askToJoinUnionRequest, canSeeUnionsOfKind, ({ kind, union }, { world, requester }) => {
  const { user, account } = requester
  if (findAccount(world, union)?.kind !== kind) return refusedResponse
  if (findMembership(world, union, requester)) return { code: alreadyRequestedCode, ...nothingToDoResponse }
  world.unions.members.push({
    id: newId(world),
    union,
    account: account.id,
    user: user.id,
    waits: true,
    at: Date.now(),
  })
  return doneResponse
})

// ---- The terminal ----

terminalCommands.add('announce [text]', 'publishes an announcement of one union of each kind', ({ world }, words) => {
  const title = words.join(' ') || 'Réunion ce soir'
  for (const kind of unionKinds) {
    const union = world.accounts.find(account => account.kind === kind && isActive(account))
    if (!union) continue
    const announcement = createAnnouncement({ title, text: title, style: '4' }, world, union.id)
    world.unions.news.push({ id: newId(world), ...announcement })
  }
  return 'Published.'
})
