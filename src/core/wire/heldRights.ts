// Reads and writes the rights of a staff member while an administrator edits them.
import { laboratoryRights, subscriptionRights } from './rights'
import { type RightsLayout, readRights } from './rightsLayouts'

/** Returns the names of all rights that are on, even if they have no effect because another right is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const values: Record<string, string> = readRights(layout, stored)
  // Each group of names begins with a right ("y" or "n"), followed by its details ("1" or "0").
  const isHeld = (name: string, index: number) => values[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/**
 * Returns the right that `right` depends on. For example, editing products depends on seeing the catalogue, which
 * depends on opening the laboratories. Returns undefined for the right to open a section.
 */
export const parentAccessRight = (layout: RightsLayout, right: string): string | undefined => {
  const section = layout.find(groups => groups.some(names => names.includes(right))) ?? []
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

/**
 * Returns the rights that administrators see and edit. The servers may have stored rights within the catalogue or the subscription
 * as on although the member may not open it. They count as off, so that they don't come back when an administrator lets the
 * member open it again. The platform's documentation requires this only for these two.
 */
export const readUsableRights = (layout: RightsLayout, stored: string): Set<string> => {
  const heldRights = readHeldRights(layout, stored)
  const isUsable = (right: string): boolean => {
    const parentRight = parentAccessRight(layout, right)
    if (parentRight === undefined) return true
    const mustBeHeld = parentRight === laboratoryRights.seeCatalogue || parentRight === subscriptionRights.enter
    if (mustBeHeld && !heldRights.has(parentRight)) return false
    return isUsable(parentRight)
  }
  return new Set([...heldRights].filter(isUsable))
}

/** A right has no effect without the right that it depends on. */
const isEffective = (layout: RightsLayout, heldRights: ReadonlySet<string>, right: string): boolean => {
  const parentRight = parentAccessRight(layout, right)
  return heldRights.has(right) && (parentRight === undefined || isEffective(layout, heldRights, parentRight))
}

/** Returns the format that `rightsLayouts.ts` describes, such as "y,y-1-0@n". Rights without effect are written as off. */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>): string => {
  const encodeRight = ([right = '', ...details]: readonly string[]) => {
    const rightFlag = isEffective(layout, heldRights, right) ? 'y' : 'n'
    const detailFlags = details.map(detail => (isEffective(layout, heldRights, detail) ? '1' : '0'))
    return [rightFlag, ...detailFlags].join('-')
  }
  return layout.map(section => section.map(encodeRight).join(',')).join('@')
}
