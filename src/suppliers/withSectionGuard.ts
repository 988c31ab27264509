// How a supplier's own screens start: they say it when the section is suspended, and it must be the account's.
import type { Screen } from '../core/screen'
import { requireItemsEnabled } from '../items/navigation'
import { suspendedSectionScreen } from '../items/suspended'
import { productPublication } from './products'

export const withSectionGuard = (of: () => Screen): Screen =>
  suspendedSectionScreen(productPublication, 'own') ?? { guards: [requireItemsEnabled(productPublication)], ...of() }
