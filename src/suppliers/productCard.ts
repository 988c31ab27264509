// A product in a list, for its supplier and for customers.
import { productTile } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { priceTag } from './words'

/** With `reduced`, the price before the discount is shown as well. */
export const productCard = (of: ProductRow, reduced = false) =>
  productTile({ picture: of.photo, name: of.title, price: priceTag(of, reduced) })
