// The sample users, their accounts, and the links between them.
import { activation } from '../../src/core/wire/enteredAccount'
import { daysAgo, formatDate, hourMs } from '../dates'
import {
  type Account,
  allDevices,
  createUser,
  createUserAccountLink,
  firstLaboratoryId,
  firstPracticeId,
  firstUserId,
  fullName,
  guestId,
  type User,
} from '../people'
import { goodsImageUrl } from '../web/goods'
import { portraitUrl } from '../web/portraits'

/** The day on which the first sample user registered and created all their accounts. */
const firstUserRegistrationDate = '01/09/2026'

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

/** The other sample users, each with an account of their own. `more` contains further values of the account. */
const colleagues: [
  user: string,
  sex: 'M' | 'F',
  kind: string,
  account: string,
  city: string,
  district: string,
  more?: Partial<Account>,
][] = [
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
  ['Imane Akesbi', 'F', 'dentiste', 'Cabinet Malabata', '5', 'Malabata', { state: activation.pending }],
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
  ['Abderrahim Filali', 'M', 'syndicatsD', 'Dentistes du Nord', '5', 'Centre', { icon: goodsImageUrl('teeth-blue') }],
  ['Widad Cherkaoui', 'F', 'syndicatsD', 'Jeunes dentistes', '2', 'Agdal', { icon: goodsImageUrl('mirror-pink') }],
  ['Lahcen Ouhadi', 'M', 'syndicatsL', 'Laboratoires du Sud', '6', 'Centre', { icon: goodsImageUrl('discs-pink') }],
  ['Ilham Sekkat', 'F', 'syndicatsL', 'Jeunes prothésistes', '4', 'Centre', { icon: goodsImageUrl('discs-violet') }],
]

/**
 * Colleagues who also work in the first user's practice or laboratory, with their rights in the format that `rightsLayouts.ts`
 * describes. One of them is suspended.
 */
const staff: [name: string, account: string, permissions: string, open?: boolean][] = [
  ['Hind Chraibi', firstPracticeId, 'y,y-1-0-1,n,n,n,n@y,y,n,n@y@n@n@y'],
  ['Nadia Berrada', firstPracticeId, 'y,y-1-1-1,n,n,n,n@n', false],
  ['Omar Sefrioui', firstLaboratoryId, 'y,y-1-0,y,y,n@y,y,y,n@y@y'],
]

/** The latitude and longitude of the sample accounts, by their city. */
const positions: Record<string, string> = {
  1: '33.5731,-7.5898',
  2: '34.0209,-6.8416',
  3: '31.6295,-7.9811',
  4: '34.0331,-5.0003',
  5: '35.7595,-5.834',
  6: '30.4278,-9.5981',
  7: '34.6867,-1.9114',
  21: '36.8065,10.1815',
  22: '34.7406,10.7603',
  23: '35.8256,10.6084',
}

/** The link's id always differs from the account's, so that code fails if it confuses the two. */
const adminLinkId = (accountId: string) => `${400 + Number(accountId)}`

const createSampleAccount = (
  values: Omit<Account, 'icon' | 'logo' | 'state' | 'token' | 'position'> & Partial<Account>,
): Account => ({
  icon: '',
  logo: '',
  state: activation.active,
  token: `c${values.id}`,
  position: positions[values.city]!,
  ...values,
})

const sampleColleague = (
  [userName, sex, kind, accountName, city, district, more]: (typeof colleagues)[number],
  index: number,
) => {
  const id = `${201 + index}`
  const [firstName = '', ...lastNames] = userName.split(' ')
  const created = '01/10/2026'
  const phone = `06612002${String(index + 1).padStart(2, '0')}`
  // The first colleague is online, the second was online an hour ago, and so on.
  const seen = Date.now() - index * hourMs
  const user = createUser({
    id,
    firstName,
    name: lastNames.join(' '),
    birth: ['15', '6', `${1968 + index}`],
    sex,
    city,
    district,
    avatar: portraitUrl(sex, index),
    created,
    entered: seen - hourMs,
    seen,
    phone,
    defaultLink: adminLinkId(id),
    position: positions[city],
  })
  const account = createSampleAccount({
    id,
    name: accountName,
    kind,
    created,
    // A supplier's second number is for messages.
    phones: kind === 'fournisseur' ? [phone, phone] : [phone],
    city,
    district,
    ...more,
  })
  return { user, account, link: createUserAccountLink({ id: adminLinkId(id), user: id, account: id, joined: created }) }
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
  const accounts = firstUserAccounts.map(([kind, name], index) =>
    createSampleAccount({
      id: `${index + 1}`,
      name,
      kind,
      created: firstUserRegistrationDate,
      phones: ['0522000001', '0661000001'],
      city: '1', // Casablanca
      district: 'Maârif',
    }),
  )
  const createAdminLink = (user: User, { id }: Account) =>
    createUserAccountLink({ id: adminLinkId(id), user: user.id, account: id, joined: firstUserRegistrationDate })
  const guest = createUser({
    id: guestId,
    name: 'Invité',
    city: '1',
    district: 'Maârif',
    created: firstUserRegistrationDate,
    defaultLink: adminLinkId(guestId),
  })
  // Guests work in a copy of the first user's second practice.
  const guestAccount: Account = { ...accounts[1]!, id: guestId, name: 'Cabinet de visite', token: `c${guestId}` }
  const others = colleagues.map(sampleColleague)
  const staffLinks = staff.map(([name, account, permissions, open = true], index) => {
    const user = others.find(({ user }) => fullName(user) === name)!.user.id
    const joined = formatDate(daysAgo(20 - 6 * index))
    return createUserAccountLink({ id: `${301 + index}`, user, account, role: 'user', open, joined, permissions })
  })
  return {
    users: [firstUser, guest, ...others.map(({ user }) => user)],
    accounts: [...accounts, guestAccount, ...others.map(({ account }) => account)],
    links: [
      ...accounts.map(account => createAdminLink(firstUser, account)),
      createAdminLink(guest, guestAccount),
      ...others.map(({ link }) => link),
      ...staffLinks,
    ],
  }
}
