// Reads and writes the rights of a staff member while an administrator edits them.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** Returns the names of all rights that are on, even if they have no effect because another right is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  // In each group of names, the first one is a right ("y" or "n"), and the others are its details ("1" or "0").
  const isHeld = (name: string, index: number) => flags[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/**
 * Returns the section that contains this right. A section is a list of groups, and each group is a list of names: a
 * right, followed by its details.
 */
const sectionOf = (layout: RightsLayout, right: string) =>
  layout.find(groups => groups.some(names => names.includes(right))) ?? []

/**
 * Returns the right that `right` depends on. For example, editing products depends on seeing the catalogue, which
 * depends on opening the laboratories. Returns undefined for the right to open a section.
 */
export const parentAccessRight = (layout: RightsLayout, right: string): string | undefined => {
  const section = sectionOf(layout, right)
  const sectionRight = section[0]?.[0]
  if (right === sectionRight) return undefined

  // A group begins with its main right, such as seeing the catalogue. The others are details, such as editing products.
  const mainRight = section.find(names => names.includes(right))?.[0]
  if (right === mainRight) {
    const isInSubscription = right.startsWith('spoplaboAbonn_Menu')
    return isInSubscription ? subscriptionRights.enter : sectionRight
  }
  const isOnOrderScreen = right.startsWith('spoplaboAbonn_fiche')
  return isOnOrderScreen ? subscriptionRights.seeOrderDetails : mainRight
}

/** Whether the staff member has this right and all rights that it depends on. */
const isEffective = (layout: RightsLayout, heldRights: ReadonlySet<string>, right: string): boolean => {
  const parentRight = parentAccessRight(layout, right)
  return heldRights.has(right) && (parentRight === undefined || isEffective(layout, heldRights, parentRight))
}

/** Converts a staff member's rights to the servers' format, for example "y,y-1-0@n". */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>): string => {
  // In "y-1-0", the right itself is on ("y"), its first detail is on ("1"), and its second detail is off ("0").
  const encodeRight = ([right = '', ...details]: readonly string[]) => {
    // A right or detail has no effect without the right that it depends on, so it is then written as off.
    const rightFlag = isEffective(layout, heldRights, right) ? 'y' : 'n'
    const detailFlags = details.map(detail => (isEffective(layout, heldRights, detail) ? '1' : '0'))
    return [rightFlag, ...detailFlags].join('-')
  }
  // "," separates the rights of a section, and "@" separates the sections.
  return layout.map(section => section.map(encodeRight).join(',')).join('@')
}
