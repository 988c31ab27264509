// Guards a supplier's own screens. Only accounts that have the suppliers' section of the app can open them. While the
// platform has suspended this section, a message replaces them.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsSectionAccess } from '../items/navigation'
import { sectionSuspendedMessageScreen } from '../items/suspendedSection'
import { productPublication } from './products'

/**
 * Returns the screen with an additional guard, which opens the sign-in if the account doesn't have the section for
 * suppliers. While the platform has suspended this section, returns a screen with a message instead.
 */
export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  // 'own' stands for the screens with the account's own products, as opposed to a public list.
  const suspendedMessageScreen = sectionSuspendedMessageScreen(productPublication, 'own')
  if (suspendedMessageScreen) return suspendedMessageScreen
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
