// Signing in on a phone, and entering one of the user's accounts.
import { randomUUID } from 'node:crypto'
import {
  type AccountRow,
  accountClassListCodec,
  accountEnteredCode,
  accountFormConfigCodec,
  enterAccountRequest,
  newAccountConfigCodec,
  positionSavedCode,
  saveUserPositionRequest,
  signInCodes,
  signInRequest,
} from '../../src/core/wire/accounts'
import { accountKindListCodec, accountSummary, activation } from '../../src/core/wire/enteredAccount'
import { unknownUserCode } from '../../src/core/wire/responseCodes'
import { findCity } from '../countries'
import { type Context, newId, publicAccess, registerHandler } from '../handlers'
import {
  type Account,
  firstPracticeId,
  guestId,
  isActive,
  isUserRegisteredOnDevice,
  type Session,
  type User,
} from '../people'
import { allowAnyMember, type Requester } from '../requesters'
import { terminalCommands } from '../terminal'
import { pickTranslation, type Translations } from '../translations'
import type { World } from '../world'

/** A user accepts the invitation by scanning its code. */
export interface StaffInvitation {
  code: string
  account: string
  /** The user who has accepted the invitation, or ''. Each invitation can be used once. */
  member: string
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

/** Makes the user the requester, so that the response contains their change token. Returns undefined unless they are active. */
export const setRequester = ({ world, requester }: Context<Requester>, id: string) => {
  requester.user = world.users.find(user => user.id === id)
  return requester.user && isActive(requester.user) ? requester.user : undefined
}

export const sessionOnDevice = (user: User | undefined, device: string) =>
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
          hasAccess: link.open,
          state: account.state,
          accountToken: account.token,
          linkToken: link.token,
          ...summarizeAccount(account),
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
 * an account, or the app creates a first account for them.
 */
const signInCode = (accounts: AccountRow[], session: Session) => {
  if (accounts.length === 0) return signInCodes.noAccounts
  // There is no account to reopen, for example because the user has logged out of it.
  if (session.link === '') return signInCodes.leftAccount
  const isStillMember = accounts.some(({ link }) => link === session.link)
  return isStillMember ? signInCodes.entered : signInCodes.lostAccount
}

const accountClasses: Record<string, Translations> = {
  care: { fr: 'Soins', ar: 'العلاج', en: 'Care' },
  trade: { fr: 'Laboratoires et commerce', ar: 'المختبرات والتجارة', en: 'Laboratories and trade' },
  unions: { fr: 'Syndicats', ar: 'النقابات', en: 'Unions' },
}

/** `class` is where the app lists this kind of account. Users can't select kinds without a class. */
const accountKinds: Record<string, Translations & { class: string }> = {
  dentiste: { class: 'care', fr: 'Dentiste', ar: 'تقني أسنان', en: 'Dentist' },
  chirurgien_dentiste: { class: 'care', fr: 'Chirurgien-dentiste', ar: 'طبيب أسنان', en: 'Dental surgeon' },
  orthodontiste: { class: 'care', fr: 'Orthodontiste', ar: 'طبيب تقويم الأسنان', en: 'Orthodontist' },
  laboratoire_dentaire: { class: 'trade', fr: 'Laboratoire dentaire', ar: 'مختبر أسنان', en: 'Dental laboratory' },
  fournisseur: { class: 'trade', fr: 'Fournisseur', ar: 'مورّد', en: 'Supplier' },
  bonne_occasion: { class: 'trade', fr: 'Petites annonces', ar: 'إعلانات', en: 'Classified ads' },
  syndicatsL: { class: 'unions', fr: 'Syndicat de laboratoires', ar: 'نقابة المختبرات', en: 'Union of laboratories' },
  syndicatsD: { class: 'unions', fr: 'Syndicat de dentistes', ar: 'نقابة أطباء الأسنان', en: 'Union of dentists' },
  directeur_general: { class: '', fr: 'Direction', ar: 'الإدارة', en: 'Management' },
  patientdentiste: { class: '', fr: 'Patient', ar: 'مريض', en: 'Patient' },
}

export const isSelectableKind = (kind: string) => Object.hasOwn(accountKinds, kind) && accountKinds[kind]?.class !== ''

/** Encodes groups of settings that are all switched on. For example, the group sizes 2 and 1 give "y,y<_>y". */
const allSwitchedOn = (...groupSizes: number[]) => groupSizes.map(size => Array(size).fill('y').join()).join('<_>')

const signInConfiguration = ({ signIn }: World, language: string) => ({
  accountFormConfig: accountFormConfigCodec.write({
    enabled: signIn.form,
    icon: false,
    logo: false,
    phone: true,
    whatsapp: false,
    paypal: false,
    visa: false,
    bank: false,
    legalForm: false,
    companyRegister: false,
    taxId: false,
  }),
  // The phone checks for notifications and other changes every five seconds.
  realTimeSettings: 'y<_>5',
  // The settings menu shows all its rows.
  menuSwitches: allSwitchedOn(6, 5, 1, 1, 1, 6),
  accountKinds: accountKindListCodec.write(
    Object.entries(accountKinds).map(([kind, { class: accountClass, ...labels }]) => ({
      kind,
      label: pickTranslation(labels, language),
      isOffered: accountClass !== '',
      class: accountClass,
    })),
  ),
  accountClasses: accountClassListCodec.write(
    Object.entries(accountClasses).map(([id, labels]) => ({
      id,
      label: pickTranslation(labels, language),
      isOffered: true,
    })),
  ),
  newAccountConfig: newAccountConfigCodec.write({
    groupedByClass: true,
    defaultKind: signIn.firstKind,
    maxAccounts: signIn.mostAccounts,
  }),
})

const createSignInResponse = (world: World, user: User, session: Session, language: string) => {
  const accounts = accountRowsOf(world, user.id)
  const current = accounts.find(({ link }) => link === session.link)
  return {
    code: signInCode(accounts, session),
    token: session.token,
    defaultAccount: current ?? { account: 'vide', role: 'vide' },
    accountToken: current?.accountToken ?? 'vide',
    userToken: user.token,
    accounts,
    // Users can join the staff of other accounts.
    canHaveStaff: true,
    needsPosition: world.signIn.position && !user.position,
    upload: { name: 'vide', address: '/upload', folder: 'vide', state: 'vide' },
    linkToken: current?.linkToken ?? 'vide',
    summary: current ? accountSummary.write(current) : 'vide',
    city: findCity(world, user.city),
    configuration: signInConfiguration(world, language),
  }
}

registerHandler(signInRequest, publicAccess, ({ device, user: id, language, hasLeftAccount }, context) => {
  const { world } = context
  const user = setRequester(context, id)
  // An inactive user has become the requester, too.
  if (!user) return { code: context.requester.user ? signInCodes.suspended : unknownUserCode }
  if (!canSignInOnDevice(world, user, device)) return { code: signInCodes.unknownDevice }

  const session = getOrCreateSession(world, user, device)
  // When the user changes accounts, the phone asks for notifications again. It mustn't get the last ones twice.
  delete session.notifiedUpToBefore
  user.entered = user.seen = Date.now()
  // The user has just left the account, so it mustn't open again.
  if (hasLeftAccount) session.link = ''

  const response = createSignInResponse(world, user, session, language)
  // Forget that the user's account is gone, so that they are only told once.
  if (response.code !== signInCodes.entered) session.link = ''
  return response
})

registerHandler(enterAccountRequest, publicAccess, ({ device, user, account, role, link }, context) => {
  const session = sessionOnDevice(setRequester(context, user), device)
  const selected = accountRowsOf(context.world, user).find(row => row.link === link && row.account === account)
  const isOpen = selected?.role === role && selected.hasAccess && selected.state === activation.active
  if (!session || !isOpen) return { code: unknownUserCode }
  session.link = link
  return { code: accountEnteredCode }
})

registerHandler(saveUserPositionRequest, allowAnyMember, ({ position }, { requester }) => {
  requester.user.position = position
  return { code: positionSavedCode }
})

// ---- The terminal ----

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
