// The product card that suppliers and customers see in lists.
import type { TemplateResult } from 'lit-html'
import { productTile } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { priceTag } from './productPrice'

/** Returns the card of a product. If `showsOldPrice` is true, the card also displays the price before the discount. */
export const productCard = (product: ProductRow, { showsOldPrice = false } = {}): TemplateResult =>
  productTile({ picture: product.photo, name: product.title, price: priceTag(product, showsOldPrice) })
