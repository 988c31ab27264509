// Guards a supplier's own screens: the account must have the section, and a suspended section shows a message instead.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsEnabled } from '../items/navigation'
import { suspendedSectionScreen } from '../items/suspendedSection'
import { productPublication } from './products'

/**
 * Returns the screen with a guard that requires the section. While the section is suspended, returns a screen that says
 * so instead.
 */
export const withSectionGuard = (createScreen: () => ScreenDefinition): ScreenDefinition =>
  suspendedSectionScreen(productPublication, 'own') ?? {
    guards: [requireItemsEnabled(productPublication)],
    ...createScreen(),
  }
