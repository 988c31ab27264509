// The users of the platform, their accounts, and the links between them.
import { toLatinDigits } from '../src/core/formats/digits'
import { type Activation, activation } from '../src/core/wire/enteredAccount'
import { goodsImageUrl } from './goods'
import { portraitUrl } from './portraits'

/** A user's session on one phone. */
export interface Session {
  token: string
  device: string
  /** The id of the `AccountLink` to the account that is open on the phone, or ''. */
  link: string
  /** Notifications with ids above this are new for the phone. The others have been sent, or are older than the session. */
  heard: number
  /** The previous value of `heard`, for sending notifications again if the last response was lost. Deleted by a sign-in. */
  heardBefore?: number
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
  created: formatDateDaysAgo(0),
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
  joined: formatDateDaysAgo(0),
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

const allDevices = '*'

export const isUserRegisteredOnDevice = ({ devices }: Pick<User, 'devices'>, device: string): boolean =>
  devices.includes(device) || devices.includes(allDevices)

/** The accounts of the first sample user, one of every kind. */
const firstUserAccounts: [kind: string, name: string][] = [
  ['dentiste', 'Cabinet Atlas'],
  ['chirurgien_dentiste', 'Clinique du Parc'],
  ['orthodontiste', 'Orthodontie Anfa'],
  ['laboratoire_dentaire', 'Laboratoire du Centre'],
  ['fournisseur', 'Dental Fournitures'],
  ['bonne_occasion', 'Occasions Dentaires'],
  ['syndicatsL', 'Syndicat des laboratoires'],
  ['syndicatsD', 'Syndicat des dentistes'],
  ['directeur_general', 'Direction'],
  ['patientdentiste', 'Espace patient'],
]

/** The coordinates of the sample accounts' cities, by the city's key. */
const cityCentres: Record<string, [latitude: number, longitude: number]> = {
  1: [33.5731, -7.5898],
  2: [34.0209, -6.8416],
  3: [31.6295, -7.9811],
  4: [34.0331, -5.0003],
  5: [35.7595, -5.834],
  6: [30.4278, -9.5981],
  7: [34.6867, -1.9114],
  21: [36.8065, 10.1815],
  22: [34.7406, 10.7603],
  23: [35.8256, 10.6084],
}

/** The other sample users, each with an account of their own. */
const colleagues: [user: string, sex: 'M' | 'F', kind: string, account: string, city: string, district: string][] = [
  ['Youssef Alami', 'M', 'laboratoire_dentaire', 'Laboratoire Atlas', '1', 'Gauthier'],
  ['Nadia Berrada', 'F', 'chirurgien_dentiste', 'Cabinet Berrada', '1', 'Racine'],
  ['Karim Tazi', 'M', 'orthodontiste', 'Orthodontie Racine', '1', 'Racine'],
  ['Hind Chraibi', 'F', 'dentiste', 'Cabinet Ain Diab', '1', 'Aïn Diab'],
  ['Omar Sefrioui', 'M', 'laboratoire_dentaire', 'Prothèse du Maârif', '1', 'Maârif'],
  ['Samira El Fassi', 'F', 'laboratoire_dentaire', 'Laboratoire Agdal', '2', 'Agdal'],
  ['Mehdi Bennis', 'M', 'chirurgien_dentiste', 'Cabinet Hassan', '2', 'Hassan'],
  ['Leila Ouazzani', 'F', 'orthodontiste', 'Orthodontie Souissi', '2', 'Souissi'],
  ['Rachid Lahlou', 'M', 'dentiste', 'Cabinet de l’Océan', '2', 'L’Océan'],
  ['Amina Kabbaj', 'F', 'laboratoire_dentaire', 'Laboratoire Menara', '3', 'Guéliz'],
  ['Tarik Skalli', 'M', 'chirurgien_dentiste', 'Cabinet Guéliz', '3', 'Guéliz'],
  ['Zineb Amrani', 'F', 'dentiste', 'Cabinet des Palmiers', '3', 'Palmeraie'],
  ['Hassan Idrissi', 'M', 'laboratoire_dentaire', 'Laboratoire Saïss', '4', 'Ville Nouvelle'],
  ['Ghita Benjelloun', 'F', 'chirurgien_dentiste', 'Cabinet Batha', '4', 'Batha'],
  ['Adil Mernissi', 'M', 'orthodontiste', 'Orthodontie Saïss', '4', 'Route d’Imouzzer'],
  ['Salwa Temsamani', 'F', 'laboratoire_dentaire', 'Laboratoire du Détroit', '5', 'Malabata'],
  ['Nabil Raissouni', 'M', 'chirurgien_dentiste', 'Cabinet Marshan', '5', 'Marshan'],
  ['Imane Akesbi', 'F', 'dentiste', 'Cabinet Malabata', '5', 'Malabata'],
  ['Brahim Ait Lahcen', 'M', 'laboratoire_dentaire', 'Laboratoire du Souss', '6', 'Talborjt'],
  ['Fatima Oubella', 'F', 'chirurgien_dentiste', 'Cabinet Founty', '6', 'Founty'],
  ['Jamal Benhamou', 'M', 'laboratoire_dentaire', 'Laboratoire Oriental', '7', 'Al Qods'],
  ['Khadija Ziani', 'F', 'chirurgien_dentiste', 'Cabinet Al Qods', '7', 'Al Qods'],
  ['Anis Trabelsi', 'M', 'laboratoire_dentaire', 'Laboratoire Carthage', '21', 'Les Berges du Lac'],
  ['Rim Gharbi', 'F', 'chirurgien_dentiste', 'Cabinet du Lac', '21', 'Les Berges du Lac'],
  ['Walid Mansouri', 'M', 'orthodontiste', 'Orthodontie Sfax', '22', 'Sakiet Ezzit'],
  ['Olfa Jaziri', 'F', 'dentiste', 'Cabinet du Port', '23', 'Khezama'],
  ['Said Filali', 'M', 'fournisseur', 'Maison du Dentiste', '1', 'Derb Omar'],
  ['Meryem Senhaji', 'F', 'fournisseur', 'Atlas Dental', '1', 'Bourgogne'],
  ['Hamza Kettani', 'M', 'fournisseur', 'Rabat Médical', '2', 'Hay Riad'],
  ['Latifa Drissi', 'F', 'fournisseur', 'مستلزمات مراكش', '3', 'Guéliz'],
  ['Younes Benkirane', 'M', 'fournisseur', 'Nord Équipement', '5', 'Centre'],
  ['Sonia Ayari', 'F', 'fournisseur', 'Tunis Dentaire', '21', 'El Menzah'],
  ['Sofia Marrakchi', 'F', 'laboratoire_dentaire', 'Céramique Anfa', '1', 'Anfa'],
  ['Abderrahim Filali', 'M', 'syndicatsD', 'Dentistes du Nord', '5', 'Centre'],
  ['Widad Cherkaoui', 'F', 'syndicatsD', 'Jeunes dentistes', '2', 'Agdal'],
  ['Lahcen Ouhadi', 'M', 'syndicatsL', 'Laboratoires du Sud', '6', 'Centre'],
  ['Ilham Sekkat', 'F', 'syndicatsL', 'Jeunes prothésistes', '4', 'Centre'],
]

/** The logos of the unions, by the name of their account. */
const unionIcons: Record<string, string> = {
  'Dentistes du Nord': goodsImageUrl('teeth-blue'),
  'Jeunes dentistes': goodsImageUrl('mirror-pink'),
  'Laboratoires du Sud': goodsImageUrl('articulator-orange'),
  'Jeunes prothésistes': goodsImageUrl('discs-violet'),
}

/** Colleagues who also work in the first user's practice or laboratory, with their encoded rights. One of them is suspended. */
const staff: [user: string, account: string, permissions: string, open?: boolean][] = [
  ['204', '1', 'y,y-1-0-1,n,n,n,n@y,y,n,n@y@n@n@y'],
  ['202', '1', 'y,y-1-1-1,n,n,n,n@n', false],
  ['205', '4', 'y,y-1-0,y,y,n@y,y,y,n@y@y'],
]

const minuteMs = 60_000

/** The link's id always differs from the account's, so that code fails if it confuses the two. */
const adminLinkId = (accountId: string) => `${400 + Number(accountId)}`

/** Spreads the sample accounts of a city over its centre. */
const positionInCity = (city: string, index: number) => {
  const [latitude = 0, longitude = 0] = cityCentres[city] ?? []
  return [(latitude + (index % 5) * 0.004).toFixed(4), (longitude - (index % 3) * 0.005).toFixed(4)].join()
}

/** Most values derive from the index, so that they differ between colleagues, but stay the same at each start. */
const sampleColleague = (
  [userName, sex, kind, accountName, city, district]: (typeof colleagues)[number],
  index: number,
) => {
  const id = `${201 + index}`
  const [firstName = '', ...lastNames] = userName.split(' ')
  const position = positionInCity(city, index)
  const created = `${String((index % 28) + 1).padStart(2, '0')}/10/2026`
  const phone = `06612002${String(index + 1).padStart(2, '0')}`
  // The first colleague was active 4 minutes ago, the second 16, the third 36, and so on.
  const seen = Date.now() - (index + 1) ** 2 * 4 * minuteMs
  const user = createUser({
    id,
    firstName,
    name: lastNames.join(' '),
    birth: [`${(index % 28) + 1}`, `${(index % 12) + 1}`, `${1968 + index}`],
    sex,
    city,
    district,
    // Some users have no photo.
    avatar: index % 7 === 6 ? '' : portraitUrl(sex, index),
    created,
    entered: seen - 25 * minuteMs,
    seen,
    phone,
    defaultLink: adminLinkId(id),
    position,
  })
  const account: Account = {
    id,
    name: accountName,
    kind,
    icon: unionIcons[accountName] ?? '',
    logo: '',
    // One account waits for activation, so that the director sees such a case.
    state: index === 17 ? activation.pending : activation.active,
    created,
    token: `c${id}`,
    // A supplier's second number is for messages.
    phones: kind === 'fournisseur' ? [phone, phone] : [phone],
    city,
    district,
    position,
  }
  return { user, account, link: createUserAccountLink({ id: adminLinkId(id), user: id, account: id, joined: created }) }
}

/** The guest and the practice in which guests work are copies of existing ones with other names. */
const sampleGuest = (userToCopy: User, practiceToCopy: Account) => {
  const guestLinkId = adminLinkId(guestId)
  const guest: User = {
    ...userToCopy,
    id: guestId,
    firstName: '',
    name: 'Invité',
    // The app only checks whether a token has changed, so any string will do.
    token: `u${guestId}`,
    sessions: [],
    devices: [],
    defaultLink: guestLinkId,
  }
  const guestAccount: Account = { ...practiceToCopy, id: guestId, name: 'Cabinet de visite', token: `c${guestId}` }
  const guestLink = createUserAccountLink({
    id: guestLinkId,
    user: guestId,
    account: guestId,
    joined: firstUserRegistrationDate,
    token: `l${guestId}`,
  })
  return { guest, guestAccount, guestLink }
}

/** The day on which the first sample user registered and created all their accounts. */
const firstUserRegistrationDate = '01/09/2026'

const createAccountOfFirstUser = ([kind, name]: (typeof firstUserAccounts)[number], index: number): Account => {
  const id = `${index + 1}`
  return {
    id,
    name,
    kind,
    icon: '',
    logo: '',
    state: activation.active,
    created: firstUserRegistrationDate,
    token: `c${id}`,
    phones: ['0522000001', '0661000001'],
    city: '1', // Casablanca
    district: 'Maârif',
    position: '33.5731,-7.5898',
  }
}

const createStaffLink = ([user, account, permissions, open = true]: (typeof staff)[number], index: number) => {
  const joined = formatDateDaysAgo(20 - 6 * index)
  return createUserAccountLink({ id: `${301 + index}`, user, account, role: 'user', open, joined, permissions })
}

export const samplePeople = () => {
  const firstUser = createUser({
    id: firstUserId,
    firstName: 'Salma',
    name: 'Benali',
    birth: ['12', '5', '1988'],
    sex: 'F',
    city: '1',
    district: 'Maârif',
    created: firstUserRegistrationDate,
    devices: [allDevices],
  })
  const accounts = firstUserAccounts.map(createAccountOfFirstUser)
  const links = accounts.map(({ id }) =>
    createUserAccountLink({ id: adminLinkId(id), user: firstUser.id, account: id, joined: firstUserRegistrationDate }),
  )
  const secondPractice = accounts[1]!
  const { guest, guestAccount, guestLink } = sampleGuest(firstUser, secondPractice)
  const others = colleagues.map(sampleColleague)
  return {
    users: [firstUser, guest, ...others.map(({ user }) => user)],
    accounts: [...accounts, guestAccount, ...others.map(({ account }) => account)],
    links: [...links, guestLink, ...others.map(({ link }) => link), ...staff.map(createStaffLink)],
  }
}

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

/** Formats a date such as "31/12/2026". */
export const formatDateDaysAgo = (days: number): string => todayMinusDays(days).toLocaleDateString('fr')

/** Each id is greater than all previous ones. All kinds of data share one counter. */
export const newId = (world: { lastId: number }): string => {
  world.lastId++
  // The ids from 2000 to 2999 belong to the products of the sample shops.
  if (world.lastId >= 2000 && world.lastId <= 2999) world.lastId = 3000
  return String(world.lastId)
}

export const addIds = <T>(items: T[], firstId: number) =>
  items.map((item, index) => ({ ...item, id: `${firstId + index}` }))

export const todayMinusDays = (days: number): Date => {
  const date = new Date()
  date.setDate(date.getDate() - days)
  return date
}
