// The verbs by which a person enters an account, opens one, or joins another's.
import { randomUUID } from 'node:crypto'
import {
  type AccountRow,
  accountClassListCodec,
  accountCreatedCode,
  accountEnteredCode,
  accountFormConfigCodec,
  CompteUser_Login,
  CompteUser_NewCOPMTEGENERAL,
  CompteUser_SelectCOPMTEGENERAL,
  CompteUser_sendAUTOLOGINGPRS,
  Gistion_CompteGeneral_VirificationQR,
  joinAccountCodes,
  newAccountConfigCodec,
  Patientdentiste_VerificationCOD,
  patientInvitationCodes,
  positionSavedCode,
  signInCodes,
} from '../src/core/wire/accounts'
import { accountKindListCodec, accountSummary } from '../src/core/wire/enteredAccount'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { translateKind } from '../src/core/wire/kindWords'
import { unknownUserCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { rightsLayoutOf } from '../src/core/wire/rights'
import { terminalCommands, terminalQr } from './commands'
import { countDistinctGuess, isLocked, isThrottled } from './deviceUsers'
import { type Account, fullName, newAccess, newId, type User } from './people'
import { type Asker, type Context, handle, publicAccess } from './platform'
import { anyMember } from './rights'
import { cityOf } from './startup'
import type { World } from './world'

interface StaffInvitation {
  code: string
  account: string
  /** Who joined by it; an invitation serves once. */
  member: string
}

export const signInRules = () => ({
  /** Lets people open accounts by a form. Without it, whoever has none gets one of this kind. */
  form: true,
  firstKind: 'dentiste',
  /** The state in which a new account starts. */
  newState: '1' as Account['state'],
  /** So many accounts may one person run. */
  mostAccounts: 3,
  /** Wants to know where people are. */
  position: false,
  /** People whose account changed since they entered it. */
  changed: [] as string[],
  staffInvitations: [{ code: 'atlas-4471', account: '1', member: '' }] as StaffInvitation[],
})

// ---- What accounts can be ----

type Labels = Record<string, string>

const classes: Record<string, Labels> = {
  care: { fr: 'Soins', ar: 'العلاج', en: 'Care' },
  trade: { fr: 'Laboratoires et commerce', ar: 'المختبرات والتجارة', en: 'Laboratories and trade' },
  unions: { fr: 'Syndicats', ar: 'النقابات', en: 'Unions' },
}

/** Kinds without a class are not for everybody to open. */
const classOf: Record<string, string> = {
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

const configuration = ({ signIn }: World, language: string) => {
  const label = (labels: Labels) => labels[language] ?? labels.fr ?? ''
  const switches = (...groups: number[]) => groups.map(size => Array(size).fill('y').join()).join('<_>')
  return {
    CompteGeneralinfoprincipe: accountFormConfigCodec.write({
      state: signIn.form ? 'y' : 'n',
      iconavatar: '1',
      logoheder: '1',
      tele1: '2',
      tele2: '1',
      paiementpaypal: '1',
      paiementvisa: '1',
      paiementbank: '1',
      formesjuridiques: '1',
      InfoRC: '1',
      InfoIF: '1',
    }),
    CompteUserSersocketIo: 'y<_>5',
    GistionApps: switches(6, 5, 1, 1, 1, 6),
    optionlistCompteGeneralcat: accountKindListCodec.write(
      Object.entries(classOf).map(([kind, group]) => ({
        kind,
        label: translateKind(kind, language) ?? kind,
        shown: group ? 'y' : 'n',
        class: group,
      })),
    ),
    optionlistCompteGeneralcalss: accountClassListCodec.write(
      Object.entries(classes).map(([id, of]) => ({ id, label: label(of), shown: 'y' })),
    ),
    plusOption: newAccountConfigCodec.write({
      AficheCatigory: 'y',
      CompteGeneralcatAutoInscription: signIn.firstKind,
      CompteGeneralMaxInscription: String(signIn.mostAccounts),
    }),
  }
}

// ---- Entering an account ----

/** Whoever was closed asks for nothing more, wherever they are still signed in. */
const personOf = ({ world, asker }: Context<Asker>, id: string) => {
  asker.user = world.users.find(user => user.id === id)
  return asker.user?.state === '1' ? asker.user : undefined
}

const sessionOn = (user: User | undefined, device: string) => user?.sessions.find(session => session.device === device)

/** Who has no PIN is entered from a phone that knows them; a guest from any. */
const isKnownOn = ({ deviceUsers, startup }: World, user: User, device: string) =>
  user.devices.some(one => one === device || one === '*') ||
  user.id === startup.guest.user ||
  deviceUsers.shownOn[user.id]?.includes(device)

/** Once somebody has a PIN, only a phone where it was typed or set enters. */
const isOwnPhone = (world: World, user: User, device: string) =>
  world.deviceUsers.proved[user.id]?.includes(device) || (!user.pin && isKnownOn(world, user, device))

/** An account without a picture of its own wears the one of its kind. */
export const summaryOf = ({ id, name, kind, icon, logo }: Account) => ({
  id,
  name,
  kind,
  icon: icon || `photo/typeboutique/${kind}.webp`,
  logo: logo || 'vide',
})

const rowsOf = ({ links, accounts }: World, user: string) =>
  links.flatMap((link): AccountRow[] => {
    const account = accounts.find(({ id }) => id === link.account)
    if (link.user !== user || !account) return []
    return [
      {
        link: link.id,
        account: account.id,
        role: link.role,
        access: link.open ? 'ON' : 'OFF',
        accountToken: account.token,
        ActiveCompte: account.state,
        linkToken: link.token,
        summary: summaryOf(account),
      },
    ]
  })

handle(CompteUser_Login, publicAccess, ({ device, user: id, language, loggedOut }, context) => {
  const { world } = context
  const user = personOf(context, id)
  if (!user) return { code: context.asker.user ? signInCodes.suspended : unknownUserCode }
  if (!isOwnPhone(world, user, device)) return { code: signInCodes.unknownDevice }

  // Silent requests ask again and again, and an older answer may still be acted on: all of them get the same token.
  const session = sessionOn(user, device) ?? {
    token: randomUUID(),
    device,
    link: user.defaultLink,
    heard: world.lastId,
  }
  if (!user.sessions.includes(session)) user.sessions.push(session)
  delete session.heardBefore
  user.entered = user.seen = Date.now()
  if (loggedOut === 'ON') session.link = ''

  const accounts = rowsOf(world, id)
  const current = accounts.find(({ link }) => link === session.link)
  const { changed, position } = world.signIn
  const code = () => {
    if (!accounts.length) return signInCodes.noAccounts
    if (!current) return session.link ? signInCodes.lostAccount : signInCodes.leftAccount
    return changed.includes(id) ? signInCodes.accountChanged : signInCodes.entered
  }
  const reply = {
    code: code(),
    token: session.token,
    defaultLink: current ?? { account: 'vide', role: 'vide' },
    accountToken: current?.accountToken ?? 'vide',
    userToken: user.token,
    accounts,
    ADDAdminUser: 'y',
    position: position && !user.position ? '1' : '0',
    upload: { name: 'vide', address: '/upload', folder: 'vide', state: 'vide' },
    linkToken: current?.linkToken ?? 'vide',
    summary: current?.summary ? accountSummary.write(current.summary) : 'vide',
    VD: cityOf(world, user.city),
    dataconfigration_listinfocomptegeneral: configuration(world, language),
  }
  if (!current) session.link = ''
  world.signIn.changed = changed.filter(person => person !== id)
  return reply
})

handle(CompteUser_SelectCOPMTEGENERAL, publicAccess, ({ device, user, account, role, link }, context) => {
  const session = sessionOn(personOf(context, user), device)
  const chosen = rowsOf(context.world, user).find(row => row.link === link && row.account === account)
  if (!session || chosen?.role !== role || chosen.access !== 'ON' || chosen.ActiveCompte !== '1')
    return { code: unknownUserCode }
  session.link = link
  return { code: accountEnteredCode }
})

handle(CompteUser_sendAUTOLOGINGPRS, anyMember, ({ position }, { asker }) => {
  asker.user.position = position
  return { code: positionSavedCode }
})

// ---- New accounts ----

/** The app keeps one token for a new account and for its owner's place in it. */
const open = (world: World, user: string, account: Omit<Account, 'id' | 'token' | 'created'>) => {
  const id = newId(world)
  const token = `a${id}`
  const link = newAccess({ id, user, account: id, token })
  world.accounts.push({ ...account, id, token, created: link.joined })
  world.store.payments[id] = { cash: true }
  world.links.push(link)
  return link
}

handle(CompteUser_NewCOPMTEGENERAL, publicAccess, ({ device, user: id, description, patient }, context) => {
  const { world } = context
  const { form, firstKind, mostAccounts, newState: state } = world.signIn
  const session = sessionOn(personOf(context, id), device)
  const { name, kind, tele1, tele2, city, district, position } = description
  const invitation = world.patients.find(one => one.id === patient && one.user === id)
  // All guests share one account.
  const most = id === world.startup.guest.user ? 1 : mostAccounts
  const run = world.links.filter(link => link.user === id && link.role === 'admin').length
  const offered = form ? Object.hasOwn(classOf, kind) && classOf[kind] : kind === firstKind && run === 0
  const allowed = kind === 'patientdentiste' ? invitation : offered && run < most
  if (!session || !allowed) return { code: writeFailedCode }

  const phones = [tele1, tele2].filter(phone => phone && phone !== 'vide')
  // Whoever is the patient of two practices tells their spaces apart by the practices' names.
  const practice = kind === 'patientdentiste' && world.accounts.find(({ id }) => id === invitation?.practice)
  const called = practice ? practice.name : name
  const link = open(world, id, { name: called, kind, icon: '', logo: '', state, phones, city, district, position })
  session.link = link.id
  if (kind === 'patientdentiste' && invitation) invitation.account = link.account
  return { code: accountCreatedCode, account: { id: link.account, ActiveCompte: state, token: link.token } }
})

/** The invitation that a code stands for. Two practices may have chosen the same one. */
const invitationFor = ({ patients }: World, user: string, phone: string, code: string) => {
  const all = patients.filter(one => one.code === code)
  // The app sends it again when the reply was lost.
  const accepted = all.find(one => one.user === user && !one.account)
  const open = all.filter(one => !one.user)
  const sure = open.filter(one => phone && one.phone === phone)
  const possible = sure.length ? sure : open.filter(one => !phone || !one.phone)
  return accepted ?? (possible.length === 1 ? possible[0] : undefined)
}

handle(Patientdentiste_VerificationCOD, publicAccess, ({ device, user: id, phone, code }, context) => {
  const { world } = context
  const person = personOf(context, id)
  if (!person || !sessionOn(person, device) || id === world.startup.guest.user) return { code: unknownUserCode }
  const [byPerson, all] = [`patient’s code by ${id}`, 'patients’ codes']
  if (isLocked(world, byPerson) || isThrottled(world, all)) return { code: patientInvitationCodes.locked }
  const invitation = invitationFor(world, id, phone, code)
  if (!invitation) {
    countDistinctGuess(world, code, byPerson, all)
    return { code: patientInvitationCodes.wrong }
  }
  Object.assign(invitation, { user: id, name: fullName(person), joined: new Date().toISOString() })
  return { code: patientInvitationCodes.accepted, patient: invitation.id }
})

// ---- Joining an account ----

handle(Gistion_CompteGeneral_VirificationQR, publicAccess, ({ user: id, invitation: code }, context) => {
  const { world } = context
  if (!personOf(context, id) || id === world.startup.guest.user) return { code: unknownUserCode }
  const invitation = world.signIn.staffInvitations.find(one => one.code === code && !one.member)
  const isMember = world.links.some(({ user, account }) => user === id && account === invitation?.account)
  if (!invitation || isMember) return { code: joinAccountCodes.unknownInvitation }
  invitation.member = id
  const account = world.accounts.find(({ id }) => id === invitation.account)
  // Nothing is allowed until the administrator ticks it. Without a text there would be nothing to tick.
  const permissions = encodeHeldRights(rightsLayoutOf(account?.kind ?? ''), new Set())
  world.links.push(newAccess({ id: newId(world), user: id, account: invitation.account, role: 'user', permissions }))
  return { code: joinAccountCodes.joined }
})

// ---- The terminal ----

terminalCommands.add('staff', 'shows the QR code by which somebody joins the first practice', ({ world, release }) => {
  const { staffInvitations } = world.signIn
  let invitation = staffInvitations.find(({ member }) => !member)
  if (!invitation) {
    invitation = { code: randomUUID(), account: '1', member: '' }
    staffInvitations.push(invitation)
  }
  return terminalQr(encrypted_replace_b64(release.passphrases.qr, invitation.code))
})

terminalCommands.add('position', 'asks people for their position when they enter an account', ({ world }) => {
  world.signIn.position = !world.signIn.position
  for (const user of world.users) user.position = ''
  return world.signIn.position ? 'Everybody is asked.' : 'Nobody is asked.'
})
