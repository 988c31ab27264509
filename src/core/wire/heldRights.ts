// The rights of a staff member while an administrator edits them.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** Returns the names of all rights that are switched on, even if they have no effect because another right is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  // In each group of names, the first one is a right ("y" or "n"), and the others are its details ("1" or "0").
  const isHeld = (name: string, index: number) => flags[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/** The subscription is a part of the laboratories' section. To enter this part, staff need a right of its own. */
const isPartOfSubscription = (mainRight: string) => mainRight.startsWith('spoplaboAbonn_Menu')

/** Whether a right only matters on the screen with the details of an order. To see this screen, staff need another right. */
const isForOrderDetails = (detail: string) => detail.startsWith('spoplaboAbonn_fiche')

/**
 * Returns the right that a staff member also needs to use this right. Usually, a detail needs its main right, and a main
 * right needs the right to enter the section. Returns undefined for the right to enter a section, which needs no other.
 */
export const parentAccessRight = (layout: RightsLayout, right: string): string | undefined => {
  // The layout lists the rights of each section: [['enterSection'], ['mainRight', 'detail', 'detail'], ['mainRight']].
  const section = layout.find(rights => rights.flat().includes(right)) ?? []
  const sectionRight = section[0]?.[0]
  const mainRight = section.find(names => names.includes(right))?.[0]
  if (right === sectionRight) return undefined
  if (right === mainRight) return isPartOfSubscription(right) ? subscriptionRights.enter : sectionRight
  return isForOrderDetails(right) ? subscriptionRights.seeOrderDetails : mainRight
}

/**
 * Writes a staff member's rights in the format of the servers, for example "y,y-1-0@n": "@" separates sections, "," the
 * rights of a section, and "-" the details of a right. A right is sent as off if the member lacks another right that it
 * needs.
 */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>): string => {
  /** Whether the member has this right and all rights on which it depends. */
  const isEffective = (right: string): boolean => {
    const parentRight = parentAccessRight(layout, right)
    return heldRights.has(right) && (parentRight === undefined || isEffective(parentRight))
  }
  /** Writes a right and its details, for example "y-1-0". */
  const encodeRight = ([right = '', ...details]: readonly string[]) => {
    const detailFlags = details.map(detail => (isEffective(detail) ? '1' : '0'))
    return [isEffective(right) ? 'y' : 'n', ...detailFlags].join('-')
  }
  return layout.map(section => section.map(encodeRight).join(',')).join('@')
}
