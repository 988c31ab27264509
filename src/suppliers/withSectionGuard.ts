// Guards a supplier's own screens: the account must have the section, and a suspended section shows a message instead.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsEnabled } from '../items/navigation'
import { suspendedSectionScreen } from '../items/suspendedSection'
import { productPublication } from './products'

/** Calls `createScreen` only if the section isn't suspended. */
export const withSectionGuard = (createScreen: () => ScreenDefinition): ScreenDefinition =>
  suspendedSectionScreen(productPublication, 'own') ?? {
    guards: [requireItemsEnabled(productPublication)],
    ...createScreen(),
  }
