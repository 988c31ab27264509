// How a supplier's own screens start: they say it when the section is suspended, and it must be the account's.
import type { Screen } from '../core/screen'
import { suspension } from '../items/suspended'
import { section } from '../items/ways'
import { products } from './products'

export const supplierScreen = (of: () => Screen): Screen =>
  suspension(products, 'own') ?? { checks: [section(products)], ...of() }
