// Who may ask what. The app hides what a person may not do; the platform refuses it.
import { isLaboratory, isPractice, isProfessional } from '../src/core/wire/professions'
import { type Flag, isOn, layoutOf, readPermissions } from '../src/core/wire/rights'
import type { Member } from './platform'

/** True for the administrator, and for staff with one of these rights. */
export const may = ({ account, link }: Pick<Member, 'account' | 'link'>, ...names: Flag[]) => {
  const flags: Partial<Record<Flag, string>> = readPermissions(layoutOf(account.kind), link.permissions)
  return link.permissions === 'admin' || names.some(name => isOn(flags[name]))
}

export const anyMember = () => true

/** Whoever runs an account. A patient's space is no account to run. */
export const administrator = ({ account, link }: Member) => link.role === 'admin' && account.kind !== 'patientdentiste'

/** Accounts of some kinds. Staff needs one of the rights, if any are named. */
const accountsOf =
  (isOfThem: (kind: string) => boolean) =>
  (...rights: Flag[]) =>
  (asker: Member) =>
    isOfThem(asker.account.kind) && (rights.length === 0 || may(asker, ...rights))

export const practices = accountsOf(isPractice)
export const laboratories = accountsOf(isLaboratory)
export const professionals = accountsOf(isProfessional)

// Staff has no rights of its own in these: whoever works there may do it all.
export const suppliers = accountsOf(kind => kind === 'fournisseur')()
export const advertisers = accountsOf(kind => kind === 'bonne_occasion')()
export const unions = accountsOf(kind => kind === 'syndicatsL' || kind === 'syndicatsD')()
export const directors = accountsOf(kind => kind === 'directeur_general')()
