import { html } from 'lit-html'
import { cardList } from '../core/lists/cardList'
import { productGrid, tapHandlerWithPressEffect } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { openItemScreen, ownItemPage } from '../items/navigation'
import { productPublication } from './productPublication'
import { productCard } from './productViews'

export const ownProductGrid = (products: ProductRow[], emptyList: unknown, { showsOldPrice = false } = {}) => {
  const productButton = (product: ProductRow) => html`
    <button type="button" id="afiche_${product.id}"
      @click=${tapHandlerWithPressEffect(() => openItemScreen(productPublication, ownItemPage, product.id))}>
      ${productCard(product, { showsOldPrice })}
    </button>`
  const content = products.length ? cardList(products, productButton) : emptyList
  return productGrid(content, { id: 'VENDEUR_list_div' })
}
