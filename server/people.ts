// Who is on the platform: people, the accounts that they work in, and their places there.
import { toLatinDigits } from '../src/core/formats/digits'
import { goodsImageUrl } from './goods'
import { portraitUrl } from './portraits'

/** A person on one phone. */
export interface Session {
  token: string
  device: string
  /** The account that they work in there. */
  link: string
  /** The last id when it was told of notifications. */
  heard: number
  /** What that was before, in case the last answer got lost. A sign-in forgets it. */
  heardBefore?: number
}

export interface User {
  id: string
  firstName: string
  name: string
  /** Day, month and year. */
  birth: [string, string, string]
  sex: string
  city: string
  district: string
  avatar: string
  /** Six digits, or none. */
  pin: string
  /** 0 waiting, 1 active, 2 closed. */
  state: '0' | '1' | '2'
  hidden: boolean
  created: string
  /** When they last signed in and when they were last heard from, in milliseconds; 0 for never. */
  entered: number
  seen: number
  token: string
  sessions: Session[]
  /** The phones that the person registered on; "*" is every phone. */
  devices: string[]
  phone: string
  mail: string
  /** The account that a new phone enters by itself, if any. */
  defaultLink: string
  position: string
}

export interface Account {
  id: string
  name: string
  kind: string
  icon: string
  logo: string
  state: '0' | '1' | '2'
  created: string
  token: string
  phones: string[]
  city: string
  district: string
  position: string
}

/** A person's place in an account. */
export interface Access {
  id: string
  user: string
  account: string
  role: 'admin' | 'user'
  open: boolean
  joined: string
  token: string
  /** What a staff member may do; the administrator's is "admin". */
  permissions: string
}

/** Somebody who has just come. */
export const newUser = (of: Pick<User, 'id'> & Partial<User>): User => ({
  firstName: '',
  name: '',
  birth: ['', '', ''],
  sex: '',
  city: '',
  district: '',
  avatar: '',
  pin: '',
  state: '1',
  hidden: false,
  created: dateDaysAgo(),
  entered: 0,
  seen: 0,
  token: `u${of.id}`,
  sessions: [],
  devices: [],
  phone: '',
  mail: '',
  defaultLink: '',
  position: '',
  ...of,
})

/** Somebody who runs the account, unless stated. */
export const newAccess = (of: Pick<Access, 'id' | 'user' | 'account'> & Partial<Access>): Access => ({
  role: 'admin',
  open: true,
  joined: dateDaysAgo(),
  token: `l${of.id}`,
  permissions: 'admin',
  ...of,
})

/** Who answers for what somebody did in an account: they themselves or, once they have left it, its administrator. */
export const authorOrAdminId = (
  { links }: { links: Access[] },
  { user, account }: Pick<Access, 'user' | 'account'>,
) => {
  const members = links.filter(link => link.account === account && link.open)
  return (members.find(link => link.user === user) ?? members.find(({ role }) => role === 'admin'))?.user ?? ''
}

/** What a person is called; nothing for whoever is gone. */
export const fullName = (of?: Pick<User, 'firstName' | 'name'>) => (of ? `${of.firstName} ${of.name}`.trim() : '')

const kinds: [kind: string, name: string][] = [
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

/** Cities of both countries, by their keys, with the place of their centre. */
const centres: Record<string, [latitude: number, longitude: number]> = {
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

/** The rest of the profession, each with an account that they run. */
const colleagues: [person: string, sex: 'M' | 'F', kind: string, account: string, city: string, district: string][] = [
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

/** What they chose to be known by. */
const icons: Record<string, string> = {
  'Dentistes du Nord': goodsImageUrl('teeth-blue'),
  'Jeunes dentistes': goodsImageUrl('mirror-pink'),
  'Laboratoires du Sud': goodsImageUrl('articulator-orange'),
  'Jeunes prothésistes': goodsImageUrl('discs-violet'),
}

/** Some of them also help out in the owner's practice, or in her laboratory. One is suspended. */
const staff: [user: string, account: string, permissions: string, open?: false][] = [
  ['204', '1', 'y,y-1-0-1,n,n,n,n@y,y,n,n@y@n@n@y'],
  ['202', '1', 'y,y-1-1-1,n,n,n,n@n', false],
  ['205', '4', 'y,y-1-0,y,y,n@y,y,y,n@y@y'],
]

const minute = 60_000

/** Whoever takes an account's id for the one of a place in it finds nothing. */
const linkTo = (account: string) => `${400 + Number(account)}`

/** One of them waits for an activation; some were there today, and one just now. */
const sampleColleague = (
  [person, sex, kind, name, city, district]: (typeof colleagues)[number],
  at: number,
): { user: User; account: Account; link: Access } => {
  const id = `${201 + at}`
  const [firstName = '', ...rest] = person.split(' ')
  const [latitude = 0, longitude = 0] = centres[city] ?? []
  const position = `${(latitude + (at % 5) * 0.004).toFixed(4)},${(longitude - (at % 3) * 0.005).toFixed(4)}`
  const created = `${String((at % 28) + 1).padStart(2, '0')}/10/2026`
  const phone = `06612002${String(at + 1).padStart(2, '0')}`
  const seen = Date.now() - (at + 1) ** 2 * 4 * minute
  const user = newUser({
    id,
    firstName,
    name: rest.join(' '),
    birth: [`${(at % 28) + 1}`, `${(at % 12) + 1}`, `${1968 + at}`],
    sex,
    city,
    district,
    // Some never chose a picture.
    avatar: at % 7 === 6 ? '' : portraitUrl(sex, at),
    created,
    entered: seen - 25 * minute,
    seen,
    phone,
    defaultLink: linkTo(id),
    position,
  })
  const account: Account = {
    id,
    name,
    kind,
    icon: icons[name] ?? '',
    logo: '',
    state: at === 17 ? '0' : '1',
    created,
    token: `c${id}`,
    // Suppliers take messages, too.
    phones: kind === 'fournisseur' ? [phone, phone] : [phone],
    city,
    district,
    position,
  }
  return { user, account, link: newAccess({ id: linkTo(id), user: id, account: id, joined: created }) }
}

export const samplePeople = () => {
  const created = '01/09/2026'
  const owner = newUser({
    id: '1',
    firstName: 'Salma',
    name: 'Benali',
    birth: ['12', '5', '1988'],
    sex: 'F',
    city: '1',
    district: 'Maârif',
    created,
    devices: ['*'],
  })
  const accounts = kinds.map(
    ([kind, name], index): Account => ({
      id: `${index + 1}`,
      name,
      kind,
      icon: '',
      logo: '',
      state: '1',
      created,
      token: `c${index + 1}`,
      phones: ['0522000001', '0661000001'],
      city: '1',
      district: 'Maârif',
      position: '33.5731,-7.5898',
    }),
  )
  const links = accounts.map(({ id }) => newAccess({ id: linkTo(id), user: owner.id, account: id, joined: created }))
  const guest: User = { ...owner, id: '100', firstName: '', name: 'Invité', token: 'u100', sessions: [], devices: [] }
  const visited: Account = { ...accounts[1]!, id: '100', name: 'Cabinet de visite', token: 'c100' }
  const visit: Access = { ...links[0]!, id: linkTo('100'), user: guest.id, account: visited.id, token: 'l100' }
  guest.defaultLink = visit.id
  const others = colleagues.map(sampleColleague)
  const helpers = staff.map(([user, account, permissions, open = true], at) =>
    newAccess({ id: `${301 + at}`, user, account, role: 'user', open, joined: dateDaysAgo(20 - 6 * at), permissions }),
  )
  return {
    users: [owner, guest, ...others.map(({ user }) => user)],
    accounts: [...accounts, visited, ...others.map(({ account }) => account)],
    links: [...links, visit, ...others.map(({ link }) => link), ...helpers],
  }
}

/** Without accents and vowel signs, and with one letter where people write two at the end of an Arabic name. */
const plain = (text: string) =>
  toLatinDigits(text)
    .normalize('NFD')
    .replace(/[\p{M}ـ]/gu, '')
    .replaceAll('ة', 'ه')
    .replaceAll('ى', 'ي')
    .toLowerCase()

/** However a name is written, and whichever parts of it somebody remembers. */
export const isCalled = (name: string, query: string) =>
  (plain(query).match(/[\p{L}\d]+/gu) ?? []).every(part => plain(name).includes(part))

/** The day as people write it, today's or an earlier one. */
export const dateDaysAgo = (daysBefore = 0) => daysAgo(daysBefore).toLocaleDateString('fr')

/** Ids of all kinds rise together, so that the later one is always the greater. */
export const newId = (world: { lastId: number }) => {
  world.lastId++
  return String(world.lastId)
}

/** What is seeded has just happened, whenever the platform starts. */
export const daysAgo = (days: number) => {
  const date = new Date()
  date.setDate(date.getDate() - days)
  return date
}
