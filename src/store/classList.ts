// The products of one class, page by page.
import { html } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { emptyState } from '../core/ui'
import { listedProduct, Mirvale_list_Stors_listProduits } from '../core/wire/store'
import { handedProduct, pickedClassCodec } from './handOver'
import { storeProductTile } from './storeProductTile'
import { goToStore, requireStoreAccess, storeScreen } from './storeScreen'

const name = 'HomeAplication_p2_class'
const { storeClass: picked } = session
const chosen = pickedClassCodec.read(picked)

const products = pagedList({
  owner: `${name} ${chosen.id}`,
  row: listedProduct,
  request: async (offset, anchor) => {
    const reply = await ask(Mirvale_list_Stors_listProduits, () => ({ class: chosen.id, offset, anchor }))
    return { rows: reply.products }
  },
  anchor: ({ added }) => added,
  left: ({ id }) => id === handedProduct().id,
})

export default storeScreen({
  name,
  title: () => chosen.name,
  deeper: true,
  rights: ['spopvazuzozoduv_ny'],
  guards: [
    () => {
      if (picked !== '' && picked !== 'n') return true
      goToStore()
      return false
    },
    requireStoreAccess,
  ],
  load: products.load,
  view: () => html`
    <div class="shelves" id="Categories_list_classproduits">
      ${products.view(product => storeProductTile({ ...product, className: chosen.name }, 'C'), emptyState(Lang_txt[txt.noProducts]))}
    </div>`,
})
