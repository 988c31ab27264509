// The rights of a staff member while an administrator edits them.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** Returns the names of all rights that are switched on, even if they have no effect because another right is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  // In each group of names, the first one is a right ("y" or "n"), and the others are its details ("1" or "0").
  const isHeld = (name: string, index: number) => flags[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/**
 * Returns the right that a staff member also needs to use this right. A detail needs its main right, and a main right
 * needs the right to enter the section. Returns undefined for the right to enter a section, which needs no other.
 */
export const parentAccessRight = (layout: RightsLayout, right: string): string | undefined => {
  // A section begins with the right to enter it. In each group of names, the main right comes before its details.
  const section = layout.find(rights => rights.flat().includes(right)) ?? []
  const [sectionRight] = section[0] ?? []
  const [mainRight] = section.find(names => names.includes(right)) ?? []
  if (right === sectionRight) return undefined

  const isDetail = right !== mainRight
  if (isDetail) {
    const isShownInOrderDetails = right.startsWith('spoplaboAbonn_fiche')
    return isShownInOrderDetails ? subscriptionRights.seeOrderDetails : mainRight
  }
  // The subscription is a part of the laboratories' section, with a right of its own to enter it.
  const isInSubscription = right.startsWith('spoplaboAbonn_Menu')
  return isInSubscription ? subscriptionRights.enter : sectionRight
}

/**
 * Writes a staff member's rights in the format of the servers. A right is sent as off if the member lacks another right
 * that it needs.
 */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>): string => {
  /** Whether the member has this right and all rights on which it depends. */
  const isEffective = (right: string | undefined): boolean =>
    right === undefined || (heldRights.has(right) && isEffective(parentAccessRight(layout, right)))
  // In each group of names, the first one is a right, and the others are its details.
  const encode = (right: string, index: number) => {
    const [on, off] = index === 0 ? ['y', 'n'] : ['1', '0']
    return isEffective(right) ? on : off
  }
  return layout.map(rights => rights.map(names => names.map(encode).join('-')).join()).join('@')
}
