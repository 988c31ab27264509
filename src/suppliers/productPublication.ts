// Defines how suppliers' products are loaded, displayed and edited on the screens that all published items share.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { session } from '../core/storage/stores'
import { maxPhotos } from '../core/wire/items'
import { allSectionsId, type Product, type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import { isSectionSuspended, requireItemsSectionAccess, suspendedSectionScreen } from '../items/navigation'
import type { Publication } from '../items/publication'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { productCard, productDetails } from './productViews'
import { sectionLabel } from './shopSections'

/** A supplier's own product, with all sections that it can be assigned to. */
export interface OwnProduct extends Product {
  sections: ShopSection[]
}

export const productPublication: Publication = {
  kind: {
    code: 'VENDEUR',
    sectionKey: 'hasSuppliers',
    picture: 'img/plus/vendeur.png',
    uploadScript: 'up_Mirvale_VENDEUR',
    requests: supplierProductRequests,
    ownItemLists: {
      loadRows: async state =>
        (await sendRequest(supplierProductRequests.listOwn, () => ({ state, section: allSectionsId }))).products,
      card: productCard,
    },
    ownItems: {
      loadItem: async id => {
        const response = await sendRequest(supplierProductRequests.fetchOwn, () => ({ id }))
        // Store this number for `photoLimit` below, which also runs on the screens for photos.
        session.morePhotos = response.morePhotos
        return response.product && { ...response.product, sections: response.sections }
      },
      pageContent: (product: OwnProduct) =>
        productDetails(product, [
          { id: 'txt_ClassArticletxt', label: Lang_txt[txt.sectionName], value: sectionLabel(product.sectionName) },
          { id: 'txt_countAfiche', label: Lang_txt[txt.views], value: product.views },
          { id: 'txt_date', label: Lang_txt[txt.publicationDate], value: product.date },
          { id: 'txt_nameuser', label: Lang_txt[txt.author], value: product.author },
          { id: 'txt_tid', label: 'N°', value: product.id },
        ]),
      buttonLabels: () => ({ edit: Lang_txt[txt.editProduct], delete: Lang_txt[txt.deleteProduct] }),
    },
    createForm: async (product?: OwnProduct) => (await import('./productForm')).supplierProductForm(product),
    remarks: () => Lang_txt[txt.productPublicationRules],
  },
  place: {
    homeScreen: 'HomeAplication_fournisseur_p1',
    screenPrefix: 'HomeAplication_fournisseur_p1-',
    menu: () => publisherMenu(publisherTab.products),
    navButtons: 'states',
    // The first photo, and as many further photos as the servers allow this supplier.
    photoLimit: () => Math.min(maxPhotos, 1 + (Number(session.morePhotos) || 0)),
    suspensionMessageReplaces: 'ownLists',
    acceptsNotificationParams: true,
  },
}

/** For the screens that only suppliers have. */
export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  if (isSectionSuspended(productPublication)) return suspendedSectionScreen(productPublication)
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
