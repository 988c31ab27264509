// Suppliers' products, declared as published items.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU2, publisherTab } from '../core/menus'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { maxPhotos } from '../core/wire/items'
import { type Product, type ProductRow, productVerbs, type ShopSection } from '../core/wire/suppliers'
import type { Publication } from '../items/publication'
import { productBody } from './productBody'
import { productCard } from './productCard'
import { sectionName } from './words'

/** A supplier's own product, with all sections that it can be assigned to. */
export interface OwnProduct extends Product {
  refused?: boolean
  sections: ShopSection[]
}

const body = (of: OwnProduct) =>
  productBody(of, [
    { id: 'txt_ClassArticletxt', label: Lang_txt[txt.sectionName], value: sectionName(of.sectionName) },
    { id: 'txt_countAfiche', label: Lang_txt[txt.views], value: of.views },
    { id: 'txt_date', label: Lang_txt[txt.publicationDate], value: of.date },
    { id: 'txt_nameuser', label: Lang_txt[txt.author], value: of.author },
    { id: 'txt_tid', label: 'N°', value: of.id },
  ])

export const productPublication: Publication = {
  kind: {
    word: 'VENDEUR',
    switch: 'hasSuppliers',
    picture: 'img/plus/vendeur.png',
    script: 'up_Mirvale_VENDEUR',
    verbs: productVerbs,
    own: {
      list: async state => (await ask(productVerbs.list_myarticle, () => ({ state, section: 'all' }))).products,
      card: (row: ProductRow) => productCard(row),
      load: async id => {
        const { product, morePhotos, sections } = await ask(productVerbs.myarticle_afiche, () => ({ id }))
        session.morePhotos = morePhotos
        return product && { ...product, sections }
      },
      body,
      texts: () => ({ change: Lang_txt[txt.editProduct], remove: Lang_txt[txt.deleteProduct] }),
    },
    form: () => import('./form').then(({ createProductForm }) => createProductForm()),
    notes: () => Lang_txt[txt.productPublicationRules],
  },
  place: {
    home: 'HomeAplication_fournisseur_p1',
    base: 'HomeAplication_fournisseur_p1-',
    menu: () => function_MENU2(publisherTab.products),
    around: 'states',
    suspended: 'own',
  },
  slots: () => Math.min(maxPhotos, 1 + (Number(session.morePhotos) || 0)),
}
