// What a person may do in the account that they work in. The app hides what they may not; the platform refuses it.
import { type Flag, isOn, layoutOf, readPermissions } from '../src/core/wire/rights'
import type { Asker } from './platform'

/** True for the administrator, and for staff with one of these rights. */
export const may = ({ account, link }: Asker, ...names: Flag[]) => {
  if (!account || !link) return false
  const flags: Partial<Record<Flag, string>> = readPermissions(layoutOf(account.kind), link.permissions)
  return link.permissions === 'admin' || names.some(name => isOn(flags[name]))
}

/** Dentists of all kinds keep a practice. */
export const isPractice = ({ account }: Asker) =>
  ['dentiste', 'chirurgien_dentiste', 'orthodontiste'].includes(account?.kind ?? '')
