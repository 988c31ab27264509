import type { ScreenDefinition } from '../core/screen'
import { requireItemsSectionAccess } from '../items/guards'
import { isSectionSuspended, suspendedSectionScreen } from '../items/suspendedSection'
import { productPublication } from './products'

export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  if (isSectionSuspended(productPublication)) return suspendedSectionScreen(productPublication)
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
