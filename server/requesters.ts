// Finds out who has sent a request, and says who may send which. The app hides what a user may not do; the platform refuses it.
import { isLaboratory, isPractice, isPracticeOrLaboratory } from '../src/core/wire/professions'
import { isRightGranted, type RightName, readRights, rightsLayoutFor } from '../src/core/wire/rightsLayouts'
import { type Account, type AccountLink, guestId, isActive, type Session, type User } from './people'
import type { World } from './world'

/**
 * The user who sent a request, and the account in which they work. Fields are missing if the user isn't signed in. The handlers
 * for signing in set `user` themselves, because the response has to contain the user's change token.
 */
export interface Requester {
  user?: User
  session?: Session
  account?: Account
  /** The link between the user and the account. */
  link?: AccountLink
  /** True for visitors without an account of their own. All guests share one user and one account. */
  isGuest?: boolean
}

/** A requester who is signed in to an account. */
export type Member = Required<Requester>
/** `link` is only set if all other fields are. */
export const isMember = (requester: Requester): requester is Member => requester.link !== undefined

/** Inactive users and accounts, and suspended links, count as missing. */
export const findRequester = (world: World, token?: string): Requester => {
  const user = world.users.find(user => isActive(user) && user.sessions.some(item => item.token === token))
  const session = user?.sessions.find(item => item.token === token)
  const link = world.links.find(({ id, user: owner, open }) => id === session?.link && owner === user?.id && open)
  const account = world.accounts.find(account => account.id === link?.account && isActive(account))
  return { user, session, account, link: account && link, isGuest: user?.id === guestId }
}

/**
 * The change tokens of the whole app (`TVG`), the user (`TVU`), the account (`TVC`), and the link between user and account
 * (`TVCU`). When one of them differs from the token that the app has stored, the app signs in again.
 */
export const changeTokens = (world: World, { user, account, link }: Requester) => ({
  TVG: world.token,
  TVU: user?.token ?? 'vide',
  TVC: account?.token ?? 'vide',
  TVCU: link?.token ?? 'vide',
})

// ---- Access rules ----

/** True for an account's administrator, and for staff with at least one of these rights. */
export const hasAnyRight = ({ account, link }: Pick<Member, 'account' | 'link'>, ...names: RightName[]): boolean => {
  if (link.permissions === 'admin') return true
  const layout = rightsLayoutFor(account.kind)
  const rights: Partial<Record<RightName, string>> = readRights(layout, link.permissions)
  return names.some(name => isRightGranted(rights[name]))
}

export const allowAnyMember = (): boolean => true

/** True for an account's administrator, except in a patient area, where there is nothing to manage. */
export const isAdmin = ({ account, link }: Member): boolean =>
  link.role === 'admin' && account.kind !== 'patientdentiste'

/** Creates access rules for these kinds of accounts. If a rule lists rights, staff need at least one of them. */
const accessRuleFor =
  (isAccepted: (accountKind: string) => boolean) =>
  (...rights: RightName[]) =>
  (requester: Member) =>
    isAccepted(requester.account.kind) && (rights.length === 0 || hasAnyRight(requester, ...rights))

// For example, `isPracticeWith(patientRights.enter)` allows a practice's administrator, and staff who have this right.
export const isPracticeWith = accessRuleFor(isPractice)
export const isLaboratoryWith = accessRuleFor(isLaboratory)
export const isPracticeOrLaboratoryWith = accessRuleFor(isPracticeOrLaboratory)

// Staff of these accounts have no individual rights, so these rules allow every staff member.
export const isSupplier = accessRuleFor(kind => kind === 'fournisseur')()
export const isAdvertiser = accessRuleFor(kind => kind === 'bonne_occasion')()
export const isUnion = accessRuleFor(kind => kind === 'syndicatsL' || kind === 'syndicatsD')()
export const isPlatformDirector = accessRuleFor(kind => kind === 'directeur_general')()
