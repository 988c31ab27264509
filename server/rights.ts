// The access rules of the platform. The app hides what a user may not do; the platform refuses it.
import { isLaboratory, isPractice, isPracticeOrLaboratory } from '../src/core/wire/professions'
import { isRightGranted, type RightName, readRights, rightsLayoutFor } from '../src/core/wire/rightsLayouts'
import type { Member } from './requesters'

/** True for an account's administrator, and for staff with at least one of these rights. */
export const hasAnyRight = ({ account, link }: Pick<Member, 'account' | 'link'>, ...names: RightName[]): boolean => {
  if (link.permissions === 'admin') return true
  const layout = rightsLayoutFor(account.kind)
  const rights: Partial<Record<RightName, string>> = readRights(layout, link.permissions)
  return names.some(name => isRightGranted(rights[name]))
}

export const allowAnyMember = (): boolean => true

/** True for an account's administrator, except in a patient's space, where there is nothing to manage. */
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
