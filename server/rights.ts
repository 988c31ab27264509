// What a person may do in the account that they work in. The app hides what they may not; the platform refuses it.
import { type Flag, laboratoryLayout, practiceLayout } from '../src/core/staff'
import type { Asker } from './platform'

type Layout = readonly (readonly (readonly string[])[])[]

/** True for the administrator, and for staff with one of these rights. */
export const may = ({ account, link }: Asker, ...flags: Flag[]) => {
  if (!account || !link) return false
  if (link.permissions === 'admin') return true
  const layout: Layout = account.kind === 'laboratoire_dentaire' ? laboratoryLayout : practiceLayout
  const groups = link.permissions.split('@').map(items => items.split(',').map(parts => parts.split('-')))
  return layout.some((items, group) =>
    items.some((names, item) =>
      names.some(
        (name, part) => flags.includes(name as Flag) && ['y', '1'].includes(groups[group]?.[item]?.[part] ?? ''),
      ),
    ),
  )
}
