// Who is on the platform: people, the accounts that they work in, and their places there.

/** A person on one phone. */
export interface Session {
  token: string
  device: string
  /** The account that they work in there. */
  link: string
  /** The last id when it was told of notifications. */
  heard: number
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
  token: string
  phones: string[]
  city: string
  district: string
  position: string
}

/** A person's place in an account. */
export interface Link {
  id: string
  user: string
  account: string
  role: 'admin' | 'user'
  open: boolean
  token: string
  /** What a staff member may do; the administrator's is "admin". */
  permissions: string
}

const kinds: [kind: string, name: string][] = [
  ['dentiste', 'Cabinet Atlas'],
  ['chirurgien_dentiste', 'Clinique du Parc'],
  ['orthodontiste', 'Orthodontie Anfa'],
  ['laboratoire_dentaire', 'Laboratoire du Centre'],
  ['fournisseur', 'Dental Fournitures'],
  ['bonne_occasion', 'Occasions Dentaires'],
  ['syndicatsL', 'Union des laboratoires'],
  ['syndicatsD', 'Union des dentistes'],
  ['directeur_general', 'Direction'],
  ['patientdentiste', 'Espace patient'],
]

export const seedPeople = () => {
  const owner: User = {
    id: '1',
    firstName: 'Salma',
    name: 'Benali',
    birth: ['12', '5', '1988'],
    sex: 'F',
    city: '1',
    district: 'Maârif',
    avatar: '',
    pin: '',
    state: '1',
    hidden: false,
    created: '01/09/2026',
    token: 'u1',
    sessions: [],
    devices: ['*'],
    phone: '',
    mail: '',
    defaultLink: '',
    position: '',
  }
  const accounts = kinds.map(
    ([kind, name], index): Account => ({
      id: `${index + 1}`,
      name,
      kind,
      icon: '',
      logo: '',
      state: '1',
      token: `c${index + 1}`,
      phones: ['0522000001', '0661000001'],
      city: '1',
      district: 'Maârif',
      position: '33.5731,-7.5898',
    }),
  )
  const links = accounts.map(
    ({ id }): Link => ({
      id,
      user: owner.id,
      account: id,
      role: 'admin',
      open: true,
      token: `l${id}`,
      permissions: 'admin',
    }),
  )
  const guest: User = { ...owner, id: '100', firstName: '', name: 'Invité', token: 'u100', sessions: [], devices: [] }
  const visited: Account = { ...accounts[0]!, id: '100', name: 'Cabinet de visite', token: 'c100' }
  const visit: Link = { ...links[0]!, id: '100', user: guest.id, account: visited.id, token: 'l100' }
  guest.defaultLink = visit.id
  return { users: [owner, guest], accounts: [...accounts, visited], links: [...links, visit] }
}

/** Ids of all kinds rise together, so that the later one is always the greater. */
export const newId = (world: { lastId: number }) => {
  world.lastId++
  return String(world.lastId)
}
