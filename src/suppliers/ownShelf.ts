// Own products on a shelf; a tap opens what can be done with one.
import { html } from 'lit-html'
import { pressed, shelf } from '../core/ui'
import type { ProductRow } from '../core/wire/suppliers'
import { openRole } from '../items/ways'
import { productCard } from './card'
import { products } from './products'

/** `from` ends the name of the screen that the back key returns to. */
export const ownShelf = (rows: ProductRow[], from: 'yne' | 'offre', empty: unknown) => {
  const back = `HomeAplication_fournisseur_p1-myarticle_${from}` as const
  const entry = (product: ProductRow) => html`
    <button type="button" id="afiche_${product.id}"
      @click=${pressed(() => openRole(products, 'myarticle_afiche', { id: product.id, back }), 'fifth3_hover')}>
      ${productCard(product, from === 'offre')}
    </button>`
  return shelf(rows.length ? rows.map(entry) : empty, { id: 'VENDEUR_list_div' })
}
