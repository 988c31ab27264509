import type { ScreenDefinition } from '../core/screen'
import { isSectionSuspended, requireItemsSectionAccess, suspendedSectionScreen } from '../items/access'
import { productPublication } from './products'

export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  if (isSectionSuspended(productPublication)) return suspendedSectionScreen(productPublication)
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
