import type { TemplateResult } from 'lit-html'
import { productTile } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { priceTag } from './productPrice'

export const productCard = (product: ProductRow, { showsOldPrice = false } = {}): TemplateResult =>
  productTile({ picture: product.photo, name: product.title, price: priceTag(product, showsOldPrice) })
