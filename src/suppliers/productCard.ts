// The card of a product in a list, for its supplier and for customers.
import { productTile } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { priceTag } from './productPrice'

/** With `showsOldPrice`, the price before the discount is displayed as well. */
export const productCard = (product: ProductRow, { showsOldPrice = false } = {}) =>
  productTile({ picture: product.photo, name: product.title, price: priceTag(product, showsOldPrice) })
