// A supplier's own products: what is written about them, and how they look.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { inCurrency, isZero } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import { function_MENU2 } from '../core/menus'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { card, facts, lines } from '../core/ui'
import { photos } from '../core/ui/photos'
import { photoSlots } from '../core/wire/items'
import { type Product, type ProductRow, productVerbs, type Section } from '../core/wire/suppliers'
import type { Publication } from '../items/publication'
import { productCard } from './card'
import { finalPrice, sectionName } from './words'

/** A product comes with the sections that it can stand in. */
export interface OwnProduct extends Product {
  sections: Section[]
}

const body = (of: OwnProduct) => html`
  ${photos({ name: of.title, pictures: [of.photo, ...of.photos] })}
  <h2 id="txt_name" class="product_name">${of.title}</h2>
  ${card(
    facts([
      { id: 'txt_Prix', label: Lang_txt[190], value: finalPrice(of) },
      { id: 'txt_Prixsld', label: Lang_txt[170], value: isZero(of.price) ? '' : inCurrency(of.discount || 0) },
      { id: 'txt_ClassArticletxt', label: Lang_txt[186], value: sectionName(of.sectionName) },
      { id: 'txt_countAfiche', label: Lang_txt[76], value: of.views },
      { id: 'txt_date', label: Lang_txt[133], value: of.date },
      { id: 'txt_nameuser', label: Lang_txt[77], value: of.author },
      { id: 'txt_tid', label: 'N°', value: of.id },
    ]),
  )}
  ${of.description ? card(html`<h2>${Lang_txt[10]}</h2><p id="txt_discription">${lines(of.description)}</p>`) : nothing}`

export const products: Publication = {
  kind: {
    word: 'VENDEUR',
    switch: 'VENDEUR_MENU',
    script: 'up_Mirvale_VENDEUR',
    verbs: productVerbs,
    own: {
      list: async state => (await ask(productVerbs.list_myarticle, () => ({ state, section: 'all' }))).products,
      card: (row: ProductRow) => productCard(row),
      load: async id => {
        const { product, morePhotos, sections } = await ask(productVerbs.myarticle_afiche, () => ({ id }))
        session.SS_AddNewPost_NbimgUp = morePhotos
        return product && { ...product, sections }
      },
      body,
      texts: { change: 259, remove: 260 },
    },
    form: () => import('./form').then(({ form }) => form()),
    notes: 184,
  },
  place: {
    home: 'HomeAplication_fournisseur_p1',
    base: 'HomeAplication_fournisseur_p1-',
    menu: () => function_MENU2('myproduits'),
    around: 'states',
    suspended: { own: 'img/plus/vendeur.png' },
  },
  slots: () => Math.min(photoSlots, 1 + (Number(session.SS_AddNewPost_NbimgUp) || 0)),
}
