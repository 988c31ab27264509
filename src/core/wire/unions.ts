// The requests for the unions of laboratories and dentists: for announcements, for members, and for joining a union.
import {
  type Codec,
  count,
  type Decoded,
  type Fields,
  list,
  optional,
  outcome,
  pageOfLongList,
  paging,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
} from './codec'
import { pictureUrlsCodec, uploadedPhoto } from './items'
import { reads, writes } from './verb'

export type UnionKind = 'syndicatsL' | 'syndicatsD'

const unionKinds: Record<string, UnionKind> = {
  laboratoire_dentaire: 'syndicatsL',
  // In Arabic, this kind is called "dental technician", so it belongs to the unions of laboratories.
  dentiste: 'syndicatsL',
  chirurgien_dentiste: 'syndicatsD',
  orthodontiste: 'syndicatsD',
}

export const tradeUnionKindForAccount = (accountKind: string) =>
  Object.hasOwn(unionKinds, accountKind) ? unionKinds[accountKind] : undefined

// ---- Announcements ----

const news = {
  id: text,
  title: text,
  kind: text,
  style: text,
  date: text,
  time: text,
  description: text,
  avatar: textOrVide,
  union: text,
  photo: textOrVide,
  document: textOrVide,
  film: textOrVide,
}

/** To request further pages, the app sends the `time` of the first row as the anchor. */
export const newsRow = separatedFields('<_>', news)
export const ownNewsRow = separatedFields('<_>', { ...news, state: text })
export type NewsRow = Decoded<typeof newsRow> & { state?: string }

export const maxAttachments = 4
const attachments = pictureUrlsCodec('@', maxAttachments)

const announcement = separatedFields('<_>', {
  id: text,
  date: text,
  account: text,
  author: text,
  kind: text,
  views: count,
  phone: text,
  whatsapp: text,
  title: text,
  description: uriEncodedText,
  style: text,
  state: text,
  ownerAccount: text,
  ownerUser: text,
  photos: attachments,
  documents: attachments,
  films: pictureUrlsCodec('@', 2),
})
export type Announcement = Decoded<typeof announcement>

export const listOwnAnnouncementsRequest = reads('RD3', 'Apps_Syndicats__ALL=SYNDICATS_Anonncelist', paging, {
  rows: pageOfLongList(ownNewsRow),
})
export const fetchOwnAnnouncementRequest = reads(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_afiche',
  { id: text },
  { announcement: optional(announcement) },
)

const changesAnnouncement = <V extends Fields>(action: string, fields: V) =>
  writes('RD3', `Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_${action}`, fields, outcome)

export const announcementRequests = {
  addPhoto: changesAnnouncement('addFotoup', uploadedPhoto),
  submit: changesAnnouncement('addFin', { id: text }),
  returnToDraft: changesAnnouncement('Modifier', { id: text }),
  delete: changesAnnouncement('Dell', { id: text }),
}

export const listUnionNewsRequest = reads(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_actualiteslist',
  { ...paging, kind: text },
  { rows: pageOfLongList(newsRow) },
)

// ---- Members ----

export const memberRow = separatedFields('<_>', {
  id: text,
  user: text,
  account: text,
  name: text,
  place: text,
  avatar: textOrVide,
  time: text,
})

const foundMember = separatedFields('<_>', {
  id: text,
  phone: text,
  place: text,
  date: text,
  name: text,
  avatar: textOrVide,
})

export const searchUnionMembersRequest = reads(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_Recherche',
  { text },
  { members: list('<__>', foundMember) },
)
export const listUnionMembersRequest = reads('RD3', 'Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_List', paging, {
  rows: pageOfLongList(memberRow),
})
export const listUnionApplicantsRequest = reads(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_ListWaiting',
  {},
  { applicants: list('<__>', separatedTexts('<_>', 'id', 'city', 'date', 'name')) },
)
export const acceptUnionApplicantRequest = writes(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE',
  { id: text },
  outcome,
)

// ---- Joining ----

const membership: Codec<'notMember' | 'requested' | 'member'> = {
  read: code => {
    if (code === '' || code === '0') return 'notMember'
    return code === '1' ? 'requested' : 'member'
  },
  write: state => ({ notMember: '0', requested: '1', member: '2' })[state],
}

const union = separatedFields('<_>', {
  id: text,
  account: text,
  name: text,
  icon: textOrVide,
  members: text,
  membership,
})
export type Union = Decoded<typeof union>

export const listUnionsRequest = reads(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_syndicatslist',
  { kind: text },
  { unions: list('<__>', union) },
)

/** The response code if the account has already asked to join the union. */
export const alreadyRequestedCode = '1192'

export const askToJoinUnionRequest = writes(
  'RD3',
  'Apps_Syndicats__ALL=SYNDICATS_syndicatslist_addAbonne',
  { kind: text, union: text },
  outcome,
)
