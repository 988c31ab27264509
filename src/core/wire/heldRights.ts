// The rights of a staff member while an administrator edits them.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** Returns the names of all rights that are on, even if a right on which they depend is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  // In each group of names, the first one is a right ("y" or "n"), and the others are its details ("1" or "0").
  const isHeld = (name: string, index: number) => flags[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/**
 * Returns the right on which another one depends, or undefined for the right that opens a section of the app. A right
 * depends on the one that opens its section, and a detail on the right that it belongs to. The subscription has two
 * exceptions.
 */
export const parentOf = (layout: RightsLayout, right: string) => {
  const section = layout.find(rights => rights.flat().includes(right)) ?? []
  const [sectionRight] = section[0] ?? []
  const [mainRight] = section.find(names => names.includes(right)) ?? []
  if (right === sectionRight) return undefined
  const isDetail = right !== mainRight
  if (isDetail) return right.startsWith('spoplaboAbonn_fiche') ? subscriptionRights.seeOrderDetails : mainRight
  return right.startsWith('spoplaboAbonn_Menu') ? subscriptionRights.enter : sectionRight
}

/** Writes a staff member's rights in the format of the servers. A right is sent as off if it depends on one that is off. */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>) => {
  /** Whether the member has this right and all rights on which it depends. */
  const isEffective = (right: string | undefined): boolean =>
    right === undefined || (heldRights.has(right) && isEffective(parentOf(layout, right)))
  // In each group of names, the first one is a right, and the others are its details.
  const encode = (right: string, index: number) => {
    const [on, off] = index === 0 ? ['y', 'n'] : ['1', '0']
    return isEffective(right) ? on : off
  }
  return layout.map(rights => rights.map(names => names.map(encode).join('-')).join()).join('@')
}
