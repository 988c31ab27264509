// The users of the platform, their accounts, and the links between them.
import { toLatinDigits } from '../src/core/formats/strings'
import { type Activation, activation } from '../src/core/wire/enteredAccount'
import { formatDate } from './dates'

/** A user's session on one phone. */
export interface Session {
  token: string
  device: string
  /** The id of the `AccountLink` to the account that is open on the phone, or ''. */
  link: string
  /** Notifications with ids above this are new for the phone. The others have been sent, or are older than the session. */
  notifiedUpTo: number
  /** The previous `notifiedUpTo`, for sending notifications again if the last response was lost. Deleted by a sign-in. */
  notifiedUpToBefore?: number
}

export interface User {
  id: string
  firstName: string
  name: string
  /** The date of birth: day, month and year. */
  birth: [string, string, string]
  sex: string
  city: string
  district: string
  avatar: string
  /** The user's six-digit PIN, or '' if they have none. */
  pin: string
  state: Activation
  /** True if phones only list the user after somebody has typed the user's PIN. */
  hidden: boolean
  created: string
  /** When the user last signed in (`entered`) and last used the app (`seen`), as timestamps in milliseconds. 0 means never. */
  entered: number
  seen: number
  token: string
  sessions: Session[]
  /** The phones on which the user has registered. "*" stands for all phones. */
  devices: string[]
  phone: string
  mail: string
  /** The id of the `AccountLink` to the account that opens when the user first signs in on a phone, or ''. */
  defaultLink: string
  position: string
}

export interface Account {
  id: string
  name: string
  kind: string
  icon: string
  logo: string
  state: Activation
  created: string
  token: string
  phones: string[]
  city: string
  district: string
  position: string
}

/** The link between a user and an account that they can open. */
export interface AccountLink {
  id: string
  user: string
  account: string
  role: 'admin' | 'user'
  /** False while the administrator has suspended the staff member. */
  open: boolean
  joined: string
  token: string
  /** The rights of a staff member, or "admin". */
  permissions: string
}

export const isActive = ({ state }: { state: Activation }): boolean => state === activation.active

export const createUser = (values: Pick<User, 'id'> & Partial<User>): User => ({
  firstName: '',
  name: '',
  birth: ['', '', ''],
  sex: '',
  city: '',
  district: '',
  avatar: '',
  pin: '',
  state: activation.active,
  hidden: false,
  created: formatDate(new Date()),
  entered: 0,
  seen: 0,
  token: `u${values.id}`,
  sessions: [],
  devices: [],
  phone: '',
  mail: '',
  defaultLink: '',
  position: '',
  ...values,
})

export const createUserAccountLink = (
  values: Pick<AccountLink, 'id' | 'user' | 'account'> & Partial<AccountLink>,
): AccountLink => ({
  role: 'admin',
  open: true,
  joined: formatDate(new Date()),
  token: `l${values.id}`,
  permissions: 'admin',
  ...values,
})

/** Returns the id of an item's author or, if they can no longer open the item's account, of the account's administrator. */
export const authorIdOrElseAdminId = (
  { links }: { links: AccountLink[] },
  { user, account }: Pick<AccountLink, 'user' | 'account'>,
): string => {
  const members = links.filter(link => link.account === account && link.open)
  return (members.find(link => link.user === user) ?? members.find(({ role }) => role === 'admin'))?.user ?? ''
}

export const findAdmin = ({ users, links }: { users: User[]; links: AccountLink[] }, accountId: string) => {
  const adminLink = links.find(({ account, role }) => account === accountId && role === 'admin')
  return users.find(({ id }) => id === adminLink?.user)
}

export const fullName = (user?: Pick<User, 'firstName' | 'name'>): string =>
  user ? `${user.firstName} ${user.name}`.trim() : ''

/** Phones never get the PIN itself, only whether the user has one. */
export const maskPin = (pin = ''): string => (pin ? '******' : '')

/** The id of the first sample user, who has an account of every kind. */
export const firstUserId = '1'

// The first sample user's practice and laboratory, which have the most sample data.
export const firstPracticeId = '1'
export const firstLaboratoryId = '4'

/** All guests share one user and one account, which both have this id. */
export const guestId = '100'

export const allDevices = '*'

export const isUserRegisteredOnDevice = ({ devices }: Pick<User, 'devices'>, device: string): boolean =>
  devices.includes(device) || devices.includes(allDevices)

/** Makes names comparable, so that a search finds them in spite of small differences in spelling. */
const normalizeName = (text: string) =>
  toLatinDigits(text)
    .normalize('NFD')
    // Accents, Arabic vowel marks, and the character that only stretches an Arabic word, as in "محمـــد".
    .replace(/[\p{M}\u0640]/gu, '')
    // Letters that are often confused at the end of Arabic names.
    .replaceAll('ة', 'ه')
    .replaceAll('ى', 'ي')
    .toLowerCase()

/** True if the name contains each word of the query, in any order. */
export const matchesName = (name: string, query: string): boolean =>
  (normalizeName(query).match(/[\p{L}\d]+/gu) ?? []).every(word => normalizeName(name).includes(word))
