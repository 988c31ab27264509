// The rights of a staff member while an administrator edits them.
import { type RightsLayout, readPermissions, subscriptionRights } from './rights'

/** Returns the names of all rights that are on, even if a right on which they depend is off. */
export const readHeldRights = (layout: RightsLayout, stored: string): Set<string> => {
  const flags: Record<string, string> = readPermissions(layout, stored)
  const isHeld = (name: string, index: number) => flags[name] === (index === 0 ? 'y' : '1')
  return new Set(layout.flat().flatMap(names => names.filter(isHeld)))
}

/** Returns the right on which another one depends. Undefined for the right that opens a section. */
export const parentOf = (layout: RightsLayout, right: string) => {
  const section = layout.find(rights => rights.flat().includes(right)) ?? []
  const [sectionRight] = section[0] ?? []
  const [mainRight] = section.find(names => names.includes(right)) ?? []
  if (right === sectionRight) return undefined
  const isDetail = right !== mainRight
  if (isDetail) return right.startsWith('spoplaboAbonn_fiche') ? subscriptionRights.seeOrderDetails : mainRight
  return right.startsWith('spoplaboAbonn_Menu') ? subscriptionRights.enter : sectionRight
}

/** Encodes the rights for the servers. A right is off if one of the rights on which it depends is off. */
export const encodeHeldRights = (layout: RightsLayout, heldRights: ReadonlySet<string>) => {
  const isEffective = (right: string | undefined): boolean =>
    right === undefined || (heldRights.has(right) && isEffective(parentOf(layout, right)))
  const encode = (right: string, index: number) => {
    const [on, off] = index === 0 ? ['y', 'n'] : ['1', '0']
    return isEffective(right) ? on : off
  }
  return layout.map(rights => rights.map(names => names.map(encode).join('-')).join()).join('@')
}
