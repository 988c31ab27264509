// A product on a shelf, the supplier's own or a shop's.
import { productTile } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { priceTag } from './words'

/** On a shelf of reduced products the price before shows as well. */
export const productCard = (of: ProductRow, reduced = false) =>
  productTile({ picture: of.photo, name: of.title, price: priceTag(of, reduced) })
