// The rights of a staff member, and how they depend on each other in this kind of account.
import { currentAccount } from '../core/account/currentAccount'
import { encodeHeldRights, parentAccessRight, readHeldRights } from '../core/wire/heldRights'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { type RightName, rightsLayoutFor } from '../core/wire/rightsLayouts'

/**
 * For each section, its rights in groups, such as `[[['enter'], ['seeCatalogue', 'editProducts']], …]`. Here, `editProducts` depends
 * on `seeCatalogue`, which depends on `enter`.
 */
const rightGroups = rightsLayoutFor(currentAccount().kind)

/** The rights to open the sections of the app. They don't depend on other rights. */
export const sectionRights: RightName[] = rightGroups.map(([[sectionRight]]) => sectionRight)

/** Returns the rights that depend directly on `parent`. */
export const dependentRights = (parent: RightName): RightName[] =>
  rightGroups.flat(2).filter(right => parentAccessRight(rightGroups, right) === parent)

const dependsOn = (right: string, requiredRight: string): boolean => {
  const parent = parentAccessRight(rightGroups, right)
  if (!parent) return false
  return parent === requiredRight || dependsOn(parent, requiredRight)
}

/**
 * Leaves out the rights within the catalogue or the subscription if the member may not open it. Otherwise, these would come back
 * when an administrator switches the required right on again. The platform's documentation requires this only for these two.
 */
export const readUsableRights = (permissions: string): Set<string> => {
  const rights = readHeldRights(rightGroups, permissions)
  const isUsable = (right: string) =>
    [laboratoryRights.seeCatalogue, subscriptionRights.enter].every(
      requiredRight => rights.has(requiredRight) || !dependsOn(right, requiredRight),
    )
  return new Set([...rights].filter(isUsable))
}

export const encodeRights = (rights: Iterable<string>): string => encodeHeldRights(rightGroups, new Set(rights))
