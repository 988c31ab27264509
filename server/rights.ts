// Who may ask what. The app hides what a person may not do; the platform refuses it.
import { isLaboratory, isPractice, isProfessional } from '../src/core/wire/professions'
import { isOn, type RightName, readPermissions, rightsLayoutOf } from '../src/core/wire/rights'
import type { Member } from './platform'

/** True for the administrator, and for staff with one of these rights. */
export const hasAnyRight = ({ account, link }: Pick<Member, 'account' | 'link'>, ...names: RightName[]) => {
  const flags: Partial<Record<RightName, string>> = readPermissions(rightsLayoutOf(account.kind), link.permissions)
  return link.permissions === 'admin' || names.some(name => isOn(flags[name]))
}

export const anyMember = () => true

/** Whoever runs an account. A patient's space is no account to run. */
export const isAdmin = ({ account, link }: Member) => link.role === 'admin' && account.kind !== 'patientdentiste'

/** Accounts of some kinds. Staff needs one of the rights, if any are named. */
const accountsOf =
  (isOfThem: (kind: string) => boolean) =>
  (...rights: RightName[]) =>
  (requester: Member) =>
    isOfThem(requester.account.kind) && (rights.length === 0 || hasAnyRight(requester, ...rights))

export const isPracticeWith = accountsOf(isPractice)
export const isLaboratoryWith = accountsOf(isLaboratory)
export const isProfessionalWith = accountsOf(isProfessional)

// Staff has no rights of its own in these: whoever works there may do it all.
export const isSupplier = accountsOf(kind => kind === 'fournisseur')()
export const isAdvertiser = accountsOf(kind => kind === 'bonne_occasion')()
export const isUnion = accountsOf(kind => kind === 'syndicatsL' || kind === 'syndicatsD')()
export const isPlatformDirector = accountsOf(kind => kind === 'directeur_general')()
