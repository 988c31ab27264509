// Guards a supplier's own screens: the account must have the section, and a suspended section shows a message instead.
import type { ScreenDefinition } from '../core/screen'
import { requireItemsEnabled } from '../items/navigation'
import { suspendedSectionScreen } from '../items/suspended'
import { productPublication } from './products'

export const withSectionGuard = (of: () => ScreenDefinition): ScreenDefinition =>
  suspendedSectionScreen(productPublication, 'own') ?? { guards: [requireItemsEnabled(productPublication)], ...of() }
