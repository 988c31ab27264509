// Guards a supplier's own screens. Only accounts that have the suppliers' section of the app can open them. While the
// platform has suspended this section, a message replaces them.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsSectionAccess } from '../items/navigation'
import { sectionSuspendedMessageScreen } from '../items/suspendedSection'
import { productPublication } from './products'

/**
 * Returns the screen with a guard that opens the sign-in if the account doesn't have the suppliers' section. While the
 * section is suspended, returns a screen with a message instead.
 */
export const restrictScreenToSuppliers = (createScreen: () => ScreenDefinition): ScreenDefinition =>
  // 'own' selects the lists of the account's own products, not the public list.
  sectionSuspendedMessageScreen(productPublication, 'own') ?? {
    guards: [requireItemsSectionAccess(productPublication)],
    ...createScreen(),
  }
