// Restricts a supplier's own screens to accounts with access to the suppliers' section. While the platform has suspended this
// section, a message replaces the screens.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsSectionAccess } from '../items/navigation'
import { isSectionSuspended, suspendedSectionScreen } from '../items/suspendedSection'
import { productPublication } from './products'

/** Returns a screen that only suppliers can open. While their section is suspended, returns a message instead. */
export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  if (isSectionSuspended(productPublication)) return suspendedSectionScreen(productPublication)
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
