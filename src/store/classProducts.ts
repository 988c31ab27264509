// The products of a class, such as gloves.
import type { Guard } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { emptyState, productGrid } from '../core/ui'
import { storeRights } from '../core/wire/rights'
import { listedProduct, listStoreProductsRequest } from '../core/wire/store'
import { selectedClassCodec, storeProductTile } from './openProduct'
import { defineStoreScreen, openStoreHome, storeGuards, storeScreens } from './storeScreen'

const selectedClass = selectedClassCodec.read(session.storeClass)

const requireSelectedClass: Guard = () => {
  if (selectedClass.id) return true
  openStoreHome()
  return false
}

const products = pagedList({
  owner: `${storeScreens.class} ${selectedClass.id}`,
  rowCodec: listedProduct,
  request: (offset, anchor) =>
    sendRequest(listStoreProductsRequest, () => ({ class: selectedClass.id, offset, anchor })),
  anchor: ({ added }) => added,
})

export default defineStoreScreen({
  name: storeScreens.class,
  title: () => selectedClass.name,
  hasBackButton: true,
  rights: [storeRights.enter],
  guards: [requireSelectedClass, ...storeGuards],
  load: products.load,
  view: () =>
    productGrid(
      products.view(
        product => storeProductTile({ ...product, className: selectedClass.name }, storeScreens.class),
        emptyState(Lang_txt[txt.noProducts]),
      ),
      { id: 'Categories_list_classproduits' },
    ),
})
