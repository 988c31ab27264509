// How a supplier's own screens start: they say it when the section is suspended, and it must be the account's.
import type { Screen } from '../core/screen'
import { requireItemsSection } from '../items/navigation'
import { suspension } from '../items/suspended'
import { products } from './products'

export const supplierScreen = (of: () => Screen): Screen =>
  suspension(products, 'own') ?? { guards: [requireItemsSection(products)], ...of() }
