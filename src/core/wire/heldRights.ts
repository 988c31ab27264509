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
 * Returns the right that a staff member also needs to use this right. Usually, a detail needs its main right, and a main
 * right needs the right to enter the section. Some rights of the subscription need others. Returns undefined for the
 * right to enter a section, which needs no other.
 */
export const parentAccessRight = (layout: RightsLayout, right: string): string | undefined => {
  // The layout lists the rights of each section: [['enterSection'], ['mainRight', 'detail', 'detail'], ['mainRight']].
  const section = layout.find(rights => rights.flat().includes(right)) ?? []
  const sectionRight = section[0]?.[0]
  const mainRight = section.find(names => names.includes(right))?.[0]
  if (right === sectionRight) return undefined

  const isDetail = right !== mainRight
  if (isDetail) {
    // These rights only matter on the screen with the details of an order, which needs a right of its own.
    const isInOrderDetails = right.startsWith('spoplaboAbonn_fiche')
    return isInOrderDetails ? subscriptionRights.seeOrderDetails : mainRight
  }
  // The subscription is a part of the laboratories' section, with a right of its own to enter it.
  const isInSubscription = right.startsWith('spoplaboAbonn_Menu')
  return isInSubscription ? subscriptionRights.enter : sectionRight
}

/**
 * Writes a staff member's rights in the format of the servers, for example "y,y-1-0@n": "@" separates sections, "," the
 * rights of a section, and "-" the details of a right. A right is sent as off if the member lacks another right that it
 * needs.
 */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>): string => {
  /** Whether the member has this right and all rights on which it depends. */
  const isEffective = (right: string | undefined): boolean =>
    right === undefined || (heldRights.has(right) && isEffective(parentAccessRight(layout, right)))
  /** Writes a right and its details, for example "y-1-0". */
  const encodeRight = ([right, ...details]: readonly string[]) => {
    const detailFlags = details.map(detail => (isEffective(detail) ? '1' : '0'))
    return [isEffective(right) ? 'y' : 'n', ...detailFlags].join('-')
  }
  return layout.map(section => section.map(encodeRight).join(',')).join('@')
}
