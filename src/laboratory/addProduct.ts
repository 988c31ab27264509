// The platform's products of a class; a tap puts one on the menu and opens it in the editor.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { goBack } from '../core/back'
import { Lang_txt, langCC } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { card, emptyState, loadingState, outcomeButton, pageHeader, row } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  lab_list_ClassProduits_aficheproduits_add,
  lab_list_ClassProduits_aficheproduits_addOK,
} from '../core/wire/laboratoryMenus'
import { fetchMenu } from './menu'
import {
  type ClassToFill,
  chosenClientKind,
  classToFillCodec,
  pickedProductCodec,
  requireLaboratoryParams,
} from './screenParams'
import { productClassArt } from './words'

interface Offered {
  id: string
  name: string
  /** Its id on the menu, once it is there. */
  added?: string
}

/** Read once: the value that was handed over changes with each product that is added. */
let into: ClassToFill
let products: Offered[] | undefined

const fresh = { price: '0', discount: '0', description: '' }

const function_go_addproduits = async (product: Offered) => {
  const { outcome, id } = await ask(
    lab_list_ClassProduits_aficheproduits_addOK,
    async () => {
      // A colleague may have added it, and priced it.
      const { products } = await fetchMenu()
      product.added = products.find(({ class: group, name }) => group === into.id && name === product.name)?.id
      if (product.added) return
      return {
        product: { ...fresh, class: into.id, name: product.name, offered: product.id },
        client: chosenClientKind(),
      }
    },
    { screenToCheck: 'HomeAplication_laboratoire_dentaire_p1' },
  )
  product.added ??= id
  return outcome
}

const edit = ({ name, added = '' }: Offered) => {
  session.screenParams = pickedProductCodec.write({ ...fresh, className: into.name, id: added, name, shown: false })
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', { target: 'content', delayMs: 200 })
}

const productCard = (product: Offered, index: number) =>
  card(
    row({
      id: `aficheproduits_${index}`,
      title: `${index + 1}. ${product.name}`,
      text: `${Lang_txt[txt.price]} ${fresh.price} · ${Lang_txt[txt.discount]} ${fresh.discount}`,
      trailing: outcomeButton(
        html`<span class="unseen">${Lang_txt[txt.add]}, ${product.name}</span>`,
        () => function_go_addproduits(product),
        {
          id: `id_BTN_add_produits_${index}`,
          stateId: `STATE_Btn_add_produits_${index}`,
          icon: 'plus',
          afterOutcome: { [outcomes.done]: () => edit(product) },
        },
      ),
    }),
    { class: 'offered' },
  )

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  guards: [
    requireLaboratoryParams(classToFillCodec, 2, value => {
      into = value
    }),
  ],
  load: async () => {
    const values = () => ({ client: chosenClientKind(), class: into.id, name: into.name })
    products = (await ask(lab_list_ClassProduits_aficheproduits_add, values)).products
  },
  view: () => html`
    ${pageHeader(into.name, {
      id: 'txt_namecass',
      back: goBack,
      leading: productClassArt(into.name),
      subtitle: langCC[chosenClientKind()],
    })}
    <div id="ClassProduits_list">${products?.map(productCard) ?? loadingState()}</div>
    ${products?.length === 0 ? emptyState(Lang_txt[txt.noProducts]) : nothing}`,
})
