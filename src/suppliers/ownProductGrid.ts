// A grid of the supplier's own products. Tapping one opens the page where it can be managed.
import { html } from 'lit-html'
import { longList } from '../core/lists/longList'
import { productGrid, showPressedThen } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { openOwnItem } from '../items/navigation'
import { productCard } from './productCard'
import { productPublication } from './products'

export const ownProductGrid = (rows: ProductRow[], empty: unknown, { offers = false } = {}) => {
  const entry = (product: ProductRow) => html`
    <button type="button" id="afiche_${product.id}"
      @click=${showPressedThen(() => openOwnItem(productPublication, product.id))}>
      ${productCard(product, offers)}
    </button>`
  return productGrid(rows.length ? longList(rows, entry, { flat: true }) : empty, { id: 'VENDEUR_list_div' })
}
