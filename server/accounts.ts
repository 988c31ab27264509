// Signing in, creating accounts, and joining the staff of an existing account.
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
import { accountKindListCodec, accountSummary, activation } from '../src/core/wire/enteredAccount'
import { encrypt } from '../src/core/wire/envelope'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { translateAccountKind } from '../src/core/wire/kindWords'
import { unknownUserCode } from '../src/core/wire/responseCodes'
import { rightsLayoutFor } from '../src/core/wire/rightsLayouts'
import { terminalCommands, terminalQrCode } from './commands'
import { findCity } from './countries'
import { type Context, publicAccess, registerHandler, writeFailedResponse } from './handlers'
import { newId } from './ids'
import {
  type Account,
  createUserAccountLink,
  firstPracticeId,
  fullName,
  guestId,
  isActive,
  isUserRegisteredOnDevice,
  type Session,
  type User,
} from './people'
import type { Requester } from './requesters'
import { allowAnyMember } from './rights'
import { pickTranslation, type Translations } from './translations'
import type { World } from './world'
import { hasTooManyWrongCodes, mustWaitAfterWrongCodes, recordWrongCode } from './wrongCodes'

/** A user accepts the invitation by scanning its code. */
interface StaffInvitation {
  code: string
  account: string
  /** The user who has accepted the invitation, or ''. Each invitation can be used once. */
  member: string
}

export const addStaffInvitation = ({ signIn }: World, accountId: string) => {
  const invitation: StaffInvitation = { code: randomUUID(), account: accountId, member: '' }
  signIn.staffInvitations.push(invitation)
  return invitation
}

interface SignInData {
  /** True if users can create accounts with a form. If not, each new user gets one account of the kind `firstKind`. */
  form: boolean
  firstKind: string
  mostAccounts: number
  /** True if the app asks users for their location when they sign in. */
  position: boolean
  staffInvitations: StaffInvitation[]
}

export const sampleSignInData = (): SignInData => ({
  form: true,
  firstKind: 'dentiste',
  mostAccounts: 3,
  position: false,
  staffInvitations: [{ code: 'atlas-4471', account: firstPracticeId, member: '' }],
})

// ---- The kinds of accounts ----

const accountClasses: Record<string, Translations> = {
  care: { fr: 'Soins', ar: 'العلاج', en: 'Care' },
  trade: { fr: 'Laboratoires et commerce', ar: 'المختبرات والتجارة', en: 'Laboratories and trade' },
  unions: { fr: 'Syndicats', ar: 'النقابات', en: 'Unions' },
}

/** The class in which the app lists each kind of account. Users can't select kinds without a class. */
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

const isSelectableKind = (kind: string) => Object.hasOwn(classOfKind, kind) && classOfKind[kind] !== ''

/** Encodes groups of settings that are all switched on. For example, the group sizes 2 and 1 give "y,y<_>y". */
const allSwitchedOn = (...groupSizes: number[]) => groupSizes.map(size => Array(size).fill('y').join()).join('<_>')

const configuration = ({ signIn }: World, language: string) => ({
  accountFormConfig: accountFormConfigCodec.write({
    state: signIn.form ? 'y' : 'n',
    icon: '1',
    logo: '1',
    // "2" adds an optional field to the form, and "1" leaves it out.
    phone: '2',
    whatsapp: '1',
    paypal: '1',
    visa: '1',
    bank: '1',
    legalForm: '1',
    companyRegister: '1',
    taxId: '1',
  }),
  // The phone checks for notifications and other changes every five seconds.
  realTimeSettings: 'y<_>5',
  // The settings menu shows all its rows.
  menuSwitches: allSwitchedOn(6, 5, 1, 1, 1, 6),
  accountKinds: accountKindListCodec.write(
    Object.entries(classOfKind).map(([kind, accountClass]) => ({
      kind,
      label: translateAccountKind(kind, language) ?? kind,
      shown: accountClass ? 'y' : 'n',
      class: accountClass,
    })),
  ),
  accountClasses: accountClassListCodec.write(
    Object.entries(accountClasses).map(([id, labels]) => ({
      id,
      label: pickTranslation(labels, language),
      shown: 'y',
    })),
  ),
  newAccountConfig: newAccountConfigCodec.write({
    groupedByClass: 'y',
    defaultKind: signIn.firstKind,
    maxAccounts: String(signIn.mostAccounts),
  }),
})

// ---- Signing in ----

/**
 * Sets the user as the requester, so that the response contains their change token. Returns undefined if the user is unknown or
 * inactive.
 */
const identifyUser = ({ world, requester }: Context<Requester>, id: string) => {
  requester.user = world.users.find(user => user.id === id)
  return requester.user && isActive(requester.user) ? requester.user : undefined
}

const sessionOnDevice = (user: User | undefined, device: string) =>
  user?.sessions.find(session => session.device === device)

const isKnownOnDevice = ({ deviceUsers }: World, user: User, device: string) =>
  isUserRegisteredOnDevice(user, device) || user.id === guestId || deviceUsers.shownOn[user.id]?.includes(device)

/** Users with a PIN must have entered it on this phone. Users without one can sign in if the phone knows them. */
const canSignInOnDevice = (world: World, user: User, device: string) => {
  const { devicesWithPin } = world.deviceUsers
  return devicesWithPin[user.id]?.includes(device) || (!user.pin && isKnownOnDevice(world, user, device))
}

export const summarizeAccount = ({ id, name, kind, icon, logo }: Account) => ({
  id,
  name,
  kind,
  icon: icon || `photo/typeboutique/${kind}.webp`,
  logo: logo || 'vide',
})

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
          state: account.state,
          accountToken: account.token,
          linkToken: link.token,
          summary: summarizeAccount(account),
        },
      ]
    })

/** Later sign-ins reuse the session, because two sessions on one phone could have different accounts open. */
const getOrCreateSession = (world: World, user: User, device: string) => {
  const existing = sessionOnDevice(user, device)
  if (existing) return existing
  // The phone only gets notifications that are created later than `notifiedUpTo`.
  const session: Session = { token: randomUUID(), device, link: user.defaultLink, notifiedUpTo: world.lastId }
  user.sessions.push(session)
  return session
}

/**
 * After the code `entered`, the app opens the user's last account on this phone. After all others, the user selects or creates
 * an account.
 */
const signInCode = (accounts: AccountRow[], session: Session) => {
  if (accounts.length === 0) return signInCodes.noAccounts
  // There is no account to reopen, for example because the user has logged out of it.
  if (session.link === '') return signInCodes.leftAccount
  const isStillMember = accounts.some(({ link }) => link === session.link)
  return isStillMember ? signInCodes.entered : signInCodes.lostAccount
}

registerHandler(signInRequest, publicAccess, ({ device, user: id, language, loggedOut }, context) => {
  const { world } = context
  const user = identifyUser(context, id)
  // `identifyUser` also sets an inactive user as the requester.
  if (!user) return { code: context.requester.user ? signInCodes.suspended : unknownUserCode }
  if (!canSignInOnDevice(world, user, device)) return { code: signInCodes.unknownDevice }

  const session = getOrCreateSession(world, user, device)
  // When the user changes accounts, the phone asks for notifications again. It mustn't get the last ones twice.
  delete session.notifiedUpToBefore
  user.entered = user.seen = Date.now()
  // The user has just left the account, so it mustn't open again.
  if (loggedOut === 'ON') session.link = ''

  const accounts = accountRowsOf(world, id)
  const current = accounts.find(({ link }) => link === session.link)
  const response = {
    code: signInCode(accounts, session),
    token: session.token,
    defaultAccount: current ?? { account: 'vide', role: 'vide' },
    accountToken: current?.accountToken ?? 'vide',
    userToken: user.token,
    accounts,
    // Users can join the staff of other accounts.
    canHaveStaff: 'y',
    // "1" asks the phone for its location.
    position: world.signIn.position && !user.position ? '1' : '0',
    upload: { name: 'vide', address: '/upload', folder: 'vide', state: 'vide' },
    linkToken: current?.linkToken ?? 'vide',
    summary: current?.summary ? accountSummary.write(current.summary) : 'vide',
    city: findCity(world, user.city),
    configuration: configuration(world, language),
  }
  // Forget that the user's account is gone, so that they are only told once.
  if (!current) session.link = ''
  return response
})

registerHandler(enterAccountRequest, publicAccess, ({ device, user, account, role, link }, context) => {
  const session = sessionOnDevice(identifyUser(context, user), device)
  const selected = accountRowsOf(context.world, user).find(row => row.link === link && row.account === account)
  const isOpen = selected?.role === role && selected.access === 'ON' && selected.state === activation.active
  if (!session || !isOpen) return { code: unknownUserCode }
  session.link = link
  return { code: accountEnteredCode }
})

registerHandler(saveUserPositionRequest, allowAnyMember, ({ position }, { requester }) => {
  requester.user.position = position
  return { code: positionSavedCode }
})

// ---- New accounts ----

const canCreateAccount = ({ signIn, links }: World, userId: string, kind: string) => {
  const ownAccountCount = links.filter(link => link.user === userId && link.role === 'admin').length
  // All guests share a single account.
  const maxAccounts = userId === guestId ? 1 : signIn.mostAccounts
  if (ownAccountCount >= maxAccounts) return false
  if (!signIn.form) return ownAccountCount === 0 && kind === signIn.firstKind
  return isSelectableKind(kind)
}

/** Adds an account, and makes the user its administrator. */
const addAccount = (world: World, userId: string, account: Omit<Account, 'id' | 'token' | 'created'>) => {
  const id = newId(world)
  // The app notices changes by comparing the tokens of the account and the link with those in later responses. At first, the
  // account and the link have the same token, because the response for a new account has only one field for both.
  const token = `a${id}`
  const link = createUserAccountLink({ id, user: userId, account: id, token })
  world.accounts.push({ ...account, id, token, created: link.joined })
  world.store.payments[id] = { cash: true }
  world.links.push(link)
  return link
}

registerHandler(createAccountRequest, publicAccess, ({ device, user: id, description, patient }, context) => {
  const { world } = context
  const session = sessionOnDevice(identifyUser(context, id), device)
  const { kind, phone, whatsapp, city, district, position } = description
  // Patients whom a practice has invited get an account even if they have reached the maximum number of accounts.
  const isPatient = kind === 'patientdentiste'
  const invitation = isPatient ? world.patients.find(item => item.id === patient && item.user === id) : undefined
  const isAllowed = isPatient ? invitation !== undefined : canCreateAccount(world, id, kind)
  if (!session || !isAllowed) return writeFailedResponse

  // A patient's account has the name of the practice, so that patients of two practices can tell their accounts apart.
  const practice = invitation && world.accounts.find(({ id }) => id === invitation.practice)
  const name = practice?.name ?? description.name
  const phones = [phone, whatsapp].filter(number => number && number !== 'vide')
  const state = activation.active
  const link = addAccount(world, id, { name, kind, icon: '', logo: '', state, phones, city, district, position })
  session.link = link.id
  if (invitation) invitation.account = link.account
  return { code: accountCreatedCode, account: { id: link.account, state, token: link.token } }
})

const findPendingInvitation = ({ patients }: World, phone: string, code: string) => {
  const pending = patients.filter(invitation => invitation.code === code && !invitation.user)
  const withSamePhone = pending.filter(invitation => phone && invitation.phone === phone)
  // If the patient's or the invitation's phone number is missing, only the codes can be compared.
  const withMissingPhone = pending.filter(invitation => !phone || !invitation.phone)
  const candidates = withSamePhone.length > 0 ? withSamePhone : withMissingPhone
  // Practices can choose the same code. If several invitations fit, it's unclear which one is meant.
  return candidates.length === 1 ? candidates[0] : undefined
}

// Accepts a practice's invitation. The patient can then create an account for this practice.
registerHandler(checkPatientCodeRequest, publicAccess, ({ device, user: id, phone, code }, context) => {
  const { world } = context
  const user = identifyUser(context, id)
  if (!user || !sessionOnDevice(user, device) || id === guestId) return { code: unknownUserCode }

  // Wrong codes are counted for each user, and for all users together.
  const guessesByUser = `patient’s code by ${id}`
  const guessesByAll = 'patients’ codes'
  if (hasTooManyWrongCodes(world, guessesByUser) || mustWaitAfterWrongCodes(world, guessesByAll))
    return { code: patientInvitationCodes.locked }
  // The app repeats the request if the response was lost, so the user may have accepted the invitation already.
  const accepted = world.patients.find(item => item.user === id && item.account === '' && item.code === code)
  const invitation = accepted ?? findPendingInvitation(world, phone, code)
  if (!invitation) {
    recordWrongCode(world, code, guessesByUser, guessesByAll)
    return { code: patientInvitationCodes.wrong }
  }
  Object.assign(invitation, { user: id, name: fullName(user), joined: new Date().toISOString() })
  return { code: patientInvitationCodes.accepted, patient: invitation.id }
})

// ---- Joining the staff of an account ----

registerHandler(joinAccountRequest, publicAccess, ({ user: id, invitation: code }, context) => {
  const { world } = context
  if (!identifyUser(context, id) || id === guestId) return { code: unknownUserCode }
  const invitation = world.signIn.staffInvitations.find(item => item.code === code && !item.member)
  const isMember = world.links.some(({ user, account }) => user === id && account === invitation?.account)
  if (!invitation || isMember) return { code: joinAccountCodes.unknownInvitation }
  invitation.member = id
  const account = world.accounts.find(({ id }) => id === invitation.account)
  // New staff have no rights at first. List every right as turned off, because the administrator couldn't edit an empty list.
  const permissions = encodeHeldRights(rightsLayoutFor(account?.kind ?? ''), new Set())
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

/** For each argument of the command "change", the objects that get a new change token. */
const tokenHolders: Record<string, (world: World) => { token: string }[]> = {
  app: world => [world],
  user: ({ users }) => users,
  account: ({ accounts }) => accounts,
  link: ({ links }) => links,
}

terminalCommands.add(
  'change app | user | account | link',
  'changes these tokens, as an administrator does',
  (platform, words) => {
    const [kind = ''] = words
    const holders = Object.hasOwn(tokenHolders, kind) ? tokenHolders[kind]?.(platform.world) : undefined
    if (!holders) return 'Which tokens: app, user, account or link?'
    for (const holder of holders) holder.token = `${kind}${newId(platform.world)}`
    return 'Changed.'
  },
)
