// Handles the requests for signing in, opening a new account, and joining the staff of an existing one.
import { randomUUID } from 'node:crypto'
import {
  type AccountRow,
  accountClassListCodec,
  accountCreatedCode,
  accountEnteredCode,
  accountFormConfigCodec,
  checkPatientCodeRequest,
  createAccountRequest,
  enterAccountRequest,
  joinAccountCodes,
  joinAccountRequest,
  newAccountConfigCodec,
  patientInvitationCodes,
  positionSavedCode,
  saveUserPositionRequest,
  signInCodes,
  signInRequest,
} from '../src/core/wire/accounts'
import { accountKindListCodec, accountSummary } from '../src/core/wire/enteredAccount'
import { encrypt } from '../src/core/wire/envelope'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { translateAccountKind } from '../src/core/wire/kindWords'
import { unknownUserCode } from '../src/core/wire/responseCodes'
import { accessRightsInStoredOrder } from '../src/core/wire/rights'
import { terminalCommands, terminalQrCode } from './commands'
import { hasTooManyWrongCodes, mustWaitAfterWrongCodes, recordWrongCode } from './deviceUsers'
import {
  type Account,
  createUserAccountLink,
  firstPracticeId,
  fullName,
  isUserRegisteredOnDevice,
  newId,
  type Session,
  type User,
} from './people'
import { type Context, publicAccess, type Requester, registerHandler, writeFailedResponse } from './platform'
import { allowAnyMember } from './rights'
import { findCity } from './startup'
import type { World } from './world'

/** An invitation to join the staff of an account. A user accepts it by scanning its code. */
interface StaffInvitation {
  code: string
  account: string
  /** The user who has accepted the invitation, or ''. Each invitation can be used once. */
  member: string
}

/** Creates an invitation with which one user can join the staff of an account. */
export const addStaffInvitation = ({ signIn }: World, accountId: string) => {
  const invitation: StaffInvitation = { code: randomUUID(), account: accountId, member: '' }
  signIn.staffInvitations.push(invitation)
  return invitation
}

/** The settings for signing in and for new accounts, and the invitations to join the staff of an account. */
interface SignInData {
  /** True if users can create accounts with a form. If not, each new user gets one account of the kind `firstKind`. */
  form: boolean
  firstKind: string
  /** The state of a new account: "1" for active, "0" if it has to be activated first. */
  newState: Account['state']
  /** The maximum number of accounts that a user can create. */
  mostAccounts: number
  /** True if the app asks users for their location when they sign in. */
  position: boolean
  /**
   * The ids of users whose account has changed since their last sign-in. The app learns about the change at the next sign-in.
   * The list is always empty on this platform.
   */
  changed: string[]
  staffInvitations: StaffInvitation[]
}

/** Creates the settings for signing in, and an invitation to join the staff of the first practice. */
export const sampleSignInData = (): SignInData => ({
  form: true,
  // The kind of account that each new user gets if the form for new accounts is turned off.
  firstKind: 'dentiste',
  // New accounts are active at once.
  newState: '1',
  mostAccounts: 3,
  // The app doesn't ask users for their location when they sign in.
  position: false,
  // No account has changed since its user's last sign-in.
  changed: [],
  staffInvitations: [{ code: 'atlas-4471', account: firstPracticeId, member: '' }],
})

// ---- The kinds of accounts ----

type Labels = Record<string, string>

const accountClasses: Record<string, Labels> = {
  care: { fr: 'Soins', ar: 'العلاج', en: 'Care' },
  trade: { fr: 'Laboratoires et commerce', ar: 'المختبرات والتجارة', en: 'Laboratories and trade' },
  unions: { fr: 'Syndicats', ar: 'النقابات', en: 'Unions' },
}

/** The group in which the app lists each kind of account, such as "care". Users can't select kinds that have no group. */
const classOfKind: Record<string, string> = {
  dentiste: 'care',
  chirurgien_dentiste: 'care',
  orthodontiste: 'care',
  laboratoire_dentaire: 'trade',
  fournisseur: 'trade',
  bonne_occasion: 'trade',
  syndicatsL: 'unions',
  syndicatsD: 'unions',
  directeur_general: '',
  patientdentiste: '',
}

/** True if users can select this kind when they create an account. */
const isSelectableKind = (kind: string) => Object.hasOwn(classOfKind, kind) && classOfKind[kind] !== ''

/** Encodes groups of settings that are all switched on. For example, the group sizes 2 and 1 give "y,y<_>y". */
const allSwitchedOn = (...groupSizes: number[]) => groupSizes.map(size => Array(size).fill('y').join()).join('<_>')

/**
 * Returns the general settings that the app gets with each sign-in, such as the kinds of accounts and the form for a new one.
 */
const configuration = ({ signIn }: World, language: string) => {
  return {
    // The form for a new account.
    CompteGeneralinfoprincipe: accountFormConfigCodec.write({
      state: signIn.form ? 'y' : 'n',
      iconavatar: '1',
      logoheder: '1',
      // "2" adds an optional field to the form, and "1" leaves it out.
      tele1: '2',
      tele2: '1',
      paiementpaypal: '1',
      paiementvisa: '1',
      paiementbank: '1',
      formesjuridiques: '1',
      InfoRC: '1',
      InfoIF: '1',
    }),
    // The phone checks for notifications and other changes every five seconds.
    CompteUserSersocketIo: 'y<_>5',
    // The settings menu shows all its rows.
    GistionApps: allSwitchedOn(6, 5, 1, 1, 1, 6),
    // The kinds of accounts, and the groups in which the app lists them.
    optionlistCompteGeneralcat: accountKindListCodec.write(
      Object.entries(classOfKind).map(([kind, accountClass]) => ({
        kind,
        label: translateAccountKind(kind, language) ?? kind,
        shown: accountClass ? 'y' : 'n',
        class: accountClass,
      })),
    ),
    optionlistCompteGeneralcalss: accountClassListCodec.write(
      Object.entries(accountClasses).map(([id, labels]) => ({
        id,
        label: labels[language] ?? labels.fr ?? '',
        shown: 'y',
      })),
    ),
    // How many accounts a user can create, and the kind of the first account if users can't select it in a form.
    plusOption: newAccountConfigCodec.write({
      AficheCatigory: 'y',
      CompteGeneralcatAutoInscription: signIn.firstKind,
      CompteGeneralMaxInscription: String(signIn.mostAccounts),
    }),
  }
}

// ---- Signing in ----

/**
 * Finds a user by their id, and sets them as the requester, so that the response contains their change token. Returns undefined
 * if the user is unknown or inactive.
 */
const identifyUser = ({ world, requester }: Context<Requester>, id: string) => {
  requester.user = world.users.find(user => user.id === id)
  return requester.user?.state === '1' ? requester.user : undefined
}

const sessionOnDevice = (user: User | undefined, device: string) =>
  user?.sessions.find(session => session.device === device)

/** True if the user has registered on this phone, or has appeared in its list of users. Guests are known on every phone. */
const isKnownOnDevice = ({ deviceUsers, startup }: World, user: User, device: string) =>
  isUserRegisteredOnDevice(user, device) ||
  user.id === startup.guest.user ||
  deviceUsers.shownOn[user.id]?.includes(device)

/**
 * True if the user has entered or set their PIN on this phone. Users without a PIN can sign in if they have registered on the
 * phone, have appeared in its list of users, or are guests.
 */
const canSignInOnDevice = (world: World, user: User, device: string) => {
  const { proved: devicesWithPin } = world.deviceUsers
  return devicesWithPin[user.id]?.includes(device) || (!user.pin && isKnownOnDevice(world, user, device))
}

/** Returns the fields of an account that the app stores. An account without an icon gets the icon of its kind. */
export const summarizeAccount = ({ id, name, kind, icon, logo }: Account) => ({
  id,
  name,
  kind,
  icon: icon || `photo/typeboutique/${kind}.webp`,
  logo: logo || 'vide',
})

/**
 * Lists the accounts in which a user works, with the user's role in each. `access` is "OFF" while the administrator has
 * suspended the user, and `ActiveCompte` is the state of the account.
 */
const accountRowsOf = ({ links, accounts }: World, userId: string) =>
  links
    .filter(({ user }) => user === userId)
    .flatMap((link): AccountRow[] => {
      const account = accounts.find(({ id }) => id === link.account)
      if (!account) return []
      return [
        {
          link: link.id,
          account: account.id,
          role: link.role,
          access: link.open ? 'ON' : 'OFF',
          ActiveCompte: account.state,
          accountToken: account.token,
          linkToken: link.token,
          summary: summarizeAccount(account),
        },
      ]
    })

/** Creates the session for the user's first sign-in on a phone. The phone only gets notifications that are created later. */
const createSession = (world: World, user: User, device: string): Session => ({
  token: randomUUID(),
  device,
  link: user.defaultLink,
  heard: world.lastId,
})

/**
 * Returns the user's session on a phone, and creates it at the first sign-in. Later sign-ins reuse the session, because two
 * sessions on one phone could have different accounts open.
 */
const getOrCreateSession = (world: World, user: User, device: string) => {
  const existing = sessionOnDevice(user, device)
  if (existing) return existing
  const session = createSession(world, user, device)
  user.sessions.push(session)
  return session
}

/**
 * Returns the result of a sign-in. After `entered`, the app opens the user's last account on this phone. After all other
 * results, the user selects or creates an account.
 */
const signInCode = (accounts: AccountRow[], session: Session, hasAccountDataChanged: boolean) => {
  const hasLastAccount = session.link !== ''
  const isStillMember = accounts.some(({ link }) => link === session.link)
  if (accounts.length === 0) return signInCodes.noAccounts
  // There is no account to reopen, for example because the user has logged out of it.
  if (!hasLastAccount) return signInCodes.leftAccount
  // The user no longer belongs to their last account.
  if (!isStillMember) return signInCodes.lostAccount
  return hasAccountDataChanged ? signInCodes.accountChanged : signInCodes.entered
}

// Signs the user in on a phone, and opens their last account there. Returns all their accounts and the general settings.
registerHandler(signInRequest, publicAccess, ({ device, user: id, language, loggedOut }, context) => {
  const { world } = context
  const user = identifyUser(context, id)
  if (!user) return { code: context.requester.user ? signInCodes.suspended : unknownUserCode }
  if (!canSignInOnDevice(world, user, device)) return { code: signInCodes.unknownDevice }

  const session = getOrCreateSession(world, user, device)
  delete session.heardBefore
  user.entered = user.seen = Date.now()
  // The user has just left the account, so it mustn't open again.
  if (loggedOut === 'ON') session.link = ''

  const accounts = accountRowsOf(world, id)
  const current = accounts.find(({ link }) => link === session.link)
  const { changed: usersWithChangedAccount, position: asksForPosition } = world.signIn
  const response = {
    code: signInCode(accounts, session, usersWithChangedAccount.includes(id)),
    token: session.token,
    defaultLink: current ?? { account: 'vide', role: 'vide' },
    accountToken: current?.accountToken ?? 'vide',
    userToken: user.token,
    accounts,
    // Users can join the staff of other accounts.
    ADDAdminUser: 'y',
    // "1" asks the phone for its location.
    position: asksForPosition && !user.position ? '1' : '0',
    upload: { name: 'vide', address: '/upload', folder: 'vide', state: 'vide' },
    linkToken: current?.linkToken ?? 'vide',
    summary: current?.summary ? accountSummary.write(current.summary) : 'vide',
    // The user's city.
    VD: findCity(world, user.city),
    dataconfigration_listinfocomptegeneral: configuration(world, language),
  }
  // Forget that the user's account is gone or has changed, so that they are only told once.
  if (!current) session.link = ''
  world.signIn.changed = usersWithChangedAccount.filter(userId => userId !== id)
  return response
})

// Opens the selected account on the user's phone.
registerHandler(enterAccountRequest, publicAccess, ({ device, user, account, role, link }, context) => {
  const session = sessionOnDevice(identifyUser(context, user), device)
  const selected = accountRowsOf(context.world, user).find(row => row.link === link && row.account === account)
  const isOpen = selected?.role === role && selected.access === 'ON' && selected.ActiveCompte === '1'
  if (!session || !isOpen) return { code: unknownUserCode }
  session.link = link
  return { code: accountEnteredCode }
})

// Stores the location that the phone sends after the sign-in.
registerHandler(saveUserPositionRequest, allowAnyMember, ({ position }, { requester }) => {
  requester.user.position = position
  return { code: positionSavedCode }
})

// ---- New accounts ----

/** Returns how many accounts a user can create. Guests share a single account. */
const maxAccountsOf = ({ signIn, startup }: World, userId: string) =>
  userId === startup.guest.user ? 1 : signIn.mostAccounts

/**
 * True if the user may create another account of this kind. If the form for new accounts is turned off, users can only have one
 * account of their own, and the settings determine its kind.
 */
const canCreateAccount = (world: World, userId: string, kind: string) => {
  const { form: hasForm, firstKind: automaticKind } = world.signIn
  const ownAccountCount = world.links.filter(link => link.user === userId && link.role === 'admin').length
  if (ownAccountCount >= maxAccountsOf(world, userId)) return false
  if (!hasForm) return ownAccountCount === 0 && kind === automaticKind
  return isSelectableKind(kind)
}

/** Adds an account, and makes the user its administrator. Returns the `AccountLink` that connects the two. */
const addAccount = (world: World, userId: string, account: Omit<Account, 'id' | 'token' | 'created'>) => {
  const id = newId(world)
  // The app notices changes by comparing the tokens of the account and the link with those in later responses. At first, the
  // account and the link have the same token, because the response for a new account has only one field for both.
  const token = `a${id}`
  const link = createUserAccountLink({ id, user: userId, account: id, token })
  world.accounts.push({ ...account, id, token, created: link.joined })
  // The account can pay cash in the store.
  world.store.payments[id] = { cash: true }
  world.links.push(link)
  return link
}

// Creates an account for the user and opens it. Patients whom a practice has invited get an account even if they have reached
// the maximum number of accounts.
registerHandler(createAccountRequest, publicAccess, ({ device, user: id, description, patient }, context) => {
  const { world } = context
  const session = sessionOnDevice(identifyUser(context, id), device)
  const { kind, tele1, tele2, city, district, position } = description
  const isPatient = kind === 'patientdentiste'
  const invitation = isPatient ? world.patients.find(item => item.id === patient && item.user === id) : undefined
  const isAllowed = isPatient ? invitation !== undefined : canCreateAccount(world, id, kind)
  if (!session || !isAllowed) return writeFailedResponse

  // A patient's account has the name of the practice, so that patients of two practices can tell their accounts apart.
  const practice = invitation && world.accounts.find(({ id }) => id === invitation.practice)
  const name = practice ? practice.name : description.name
  const phones = [tele1, tele2].filter(phone => phone && phone !== 'vide')
  const { newState: state } = world.signIn
  const link = addAccount(world, id, { name, kind, icon: '', logo: '', state, phones, city, district, position })
  session.link = link.id
  if (invitation) invitation.account = link.account
  return { code: accountCreatedCode, account: { id: link.account, ActiveCompte: state, token: link.token } }
})

/**
 * Finds the pending invitation for a patient's phone number and code. Returns undefined if no invitation fits, or if it's
 * unclear which one does.
 */
const findPendingInvitation = ({ patients }: World, phone: string, code: string) => {
  const pending = patients.filter(invitation => invitation.code === code && !invitation.user)
  const withSamePhone = pending.filter(invitation => phone && invitation.phone === phone)
  // If the patient's or the invitation's phone number is missing, only the codes can be compared.
  const withMissingPhone = pending.filter(invitation => !phone || !invitation.phone)
  const candidates = withSamePhone.length > 0 ? withSamePhone : withMissingPhone
  // Practices can choose the same code, so several invitations may fit.
  const isUnambiguous = candidates.length === 1
  return isUnambiguous ? candidates[0] : undefined
}

/** Finds the invitation that the user has accepted with this code, if they haven't created the patient account for it yet. */
const findAcceptedInvitation = ({ patients }: World, userId: string, code: string) =>
  patients.find(({ user, account, code: ownCode }) => user === userId && account === '' && ownCode === code)

// Accepts a practice's invitation when a patient enters its code. The patient can then create an account for this practice.
registerHandler(checkPatientCodeRequest, publicAccess, ({ device, user: id, phone, code }, context) => {
  const { world } = context
  const user = identifyUser(context, id)
  if (!user || !sessionOnDevice(user, device) || id === world.startup.guest.user) return { code: unknownUserCode }

  // The names of the counters for wrong codes: one for each user, and one for all users together.
  const guessesByUser = `patient’s code by ${id}`
  const guessesByAll = 'patients’ codes'
  if (hasTooManyWrongCodes(world, guessesByUser) || mustWaitAfterWrongCodes(world, guessesByAll))
    return { code: patientInvitationCodes.locked }
  // Also find an invitation that the user has already accepted, because the app repeats the request if the response was lost.
  const invitation = findAcceptedInvitation(world, id, code) ?? findPendingInvitation(world, phone, code)
  if (!invitation) {
    recordWrongCode(world, code, guessesByUser, guessesByAll)
    return { code: patientInvitationCodes.wrong }
  }
  Object.assign(invitation, { user: id, name: fullName(user), joined: new Date().toISOString() })
  return { code: patientInvitationCodes.accepted, patient: invitation.id }
})

// ---- Joining the staff of an account ----

// Adds the user to the staff of the account whose invitation they have scanned.
registerHandler(joinAccountRequest, publicAccess, ({ user: id, invitation: code }, context) => {
  const { world } = context
  if (!identifyUser(context, id) || id === world.startup.guest.user) return { code: unknownUserCode }
  const invitation = world.signIn.staffInvitations.find(item => item.code === code && !item.member)
  const isMember = world.links.some(({ user, account }) => user === id && account === invitation?.account)
  if (!invitation || isMember) return { code: joinAccountCodes.unknownInvitation }
  invitation.member = id
  const account = world.accounts.find(({ id }) => id === invitation.account)
  // New staff have no rights at first. List every right as turned off, because the administrator couldn't edit an empty list.
  const permissions = encodeHeldRights(accessRightsInStoredOrder(account?.kind ?? ''), new Set())
  world.links.push(
    createUserAccountLink({ id: newId(world), user: id, account: invitation.account, role: 'user', permissions }),
  )
  return { code: joinAccountCodes.joined }
})

// ---- The terminal ----

terminalCommands.add('staff', 'shows a QR code with which a user joins the first practice', ({ world, release }) => {
  const openInvitation = world.signIn.staffInvitations.find(
    ({ account, member }) => account === firstPracticeId && !member,
  )
  const invitation = openInvitation ?? addStaffInvitation(world, firstPracticeId)
  return terminalQrCode(encrypt(release.passphrases.qr, invitation.code))
})

terminalCommands.add('position', 'asks users for their position when they sign in, or no longer', ({ world }) => {
  world.signIn.position = !world.signIn.position
  for (const user of world.users) user.position = ''
  return world.signIn.position ? 'Everybody is asked.' : 'Nobody is asked.'
})
