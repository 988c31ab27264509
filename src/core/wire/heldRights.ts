// The rights of a staff member as an administrator edits them: which of them are held, and what each depends on.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** The rights that a text grants, whether or not those are on that they depend on. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  return new Set(layout.flat().flatMap(names => names.filter((name, part) => flags[name] === (part ? '1' : 'y'))))
}

/** The right without which this one is of no use; a section's own right depends on none. */
export const parentOf = (layout: RightsLayout, right: string) => {
  const items = layout.find(items => items.flat().includes(right)) ?? []
  const [section] = items[0] ?? []
  const [head] = items.find(names => names.includes(right)) ?? []
  if (right === section) return
  if (right !== head) return right.startsWith('spoplaboAbonn_fiche') ? subscriptionRights.seeOrderDetails : head
  return right.startsWith('spoplaboAbonn_Menu') ? subscriptionRights.enter : section
}

/** The text that grants these rights. One without the right that it depends on is written as off. */
export const encodeHeldRights = (layout: RightsLayout, held: ReadonlySet<string>) => {
  const counts = (right?: string): boolean =>
    right === undefined || (held.has(right) && counts(parentOf(layout, right)))
  const part = (right: string, at: number) => (at ? (counts(right) ? '1' : '0') : counts(right) ? 'y' : 'n')
  return layout.map(items => items.map(names => names.map(part).join('-')).join()).join('@')
}
