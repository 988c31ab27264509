// Lists the supplier's discounted products.
import { html } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { emptyState, loadingMessage, pageHeader } from '../core/ui'
import { type ProductRow, supplierProductRequests } from '../core/wire/suppliers'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { ownProductGrid, restrictScreenToSuppliers } from './products'

let discountedProducts: ProductRow[] | undefined

const productList = () => {
  if (!discountedProducts) return loadingMessage()
  return ownProductGrid(discountedProducts, emptyState(Lang_txt[txt.noDiscountedProducts]), { showsOldPrice: true })
}

export default restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.offers),
    load: async () => {
      const response = await sendRequest(supplierProductRequests.listOffers, () => ({}))
      discountedProducts = response.products
    },
    view: () => html`
      ${pageHeader(Lang_txt[txt.discountedProducts], { id: 'txt_t4' })}
      ${productList()}`,
    onFirstRender: enablePullToRefresh,
  }),
)
