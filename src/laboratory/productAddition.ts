// The screen with which a laboratory adds products to a class of its catalogue, such as "Repairs". Laboratories can't
// invent products: the platform offers some for each class. An added product opens in the editor.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { classPicture } from '../core/lists/catalogue'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { buttonWithStatus, card, emptyState, loadingMessage, oneAtATime, pageHeader, row } from '../core/ui'
import { addCatalogueProductRequest, type EditableClass, listAddableProductsRequest } from '../core/wire/catalogues'
import { outcomes, separatedTexts } from '../core/wire/codec'
import type { ResponseOf } from '../core/wire/verb'
import { practiceKind, requireSelection, selectionEffectMs } from './ownCatalogue'
import { openProductEditor, type Product } from './productEditor'

/** The parameters of the screen. */
const classCodec = separatedTexts('<@>', 'id', 'name')

export const openProductAddition = (productClass: EditableClass): void =>
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
    params: classCodec.write(productClass),
  })

type OfferedProduct = ResponseOf<typeof listAddableProductsRequest>['products'][number]

const selectedClass = classCodec.read(session.screenParams)
let offeredProducts: OfferedProduct[] | undefined

/** New products have no price, discount or description until the user enters them in the editor. */
const initialValues = { price: '0', discount: '0', description: '' }

/** The product that was added last. The user may already add another one before the editor opens. */
let addedProduct: Product

const addProduct = async ({ id: offered, name }: OfferedProduct) => {
  const product = { ...initialValues, class: selectedClass.id, name, offered }
  const { outcome, id } = await sendRequest(addCatalogueProductRequest, () => ({ product, practiceKind }))
  if (outcome === outcomes.done)
    addedProduct = { ...initialValues, className: selectedClass.name, id, name, shown: false }
  return outcome
}

const offeredProductCard = (offeredProduct: OfferedProduct, index: number) => {
  const { name } = offeredProduct
  return card(
    row({
      id: `aficheproduits_${index}`,
      title: `${index + 1}. ${name}`,
      text: `${Lang_txt[txt.price]} ${initialValues.price} · ${Lang_txt[txt.discount]} ${initialValues.discount}`,
      trailing: buttonWithStatus(
        html`<span class="unseen">${Lang_txt[txt.add]}, ${name}</span>`,
        oneAtATime(() => addProduct(offeredProduct)),
        {
          id: `id_BTN_add_produits_${index}`,
          stateId: `STATE_Btn_add_produits_${index}`,
          icon: 'plus',
          afterOutcome: { [outcomes.done]: () => openProductEditor(addedProduct) },
        },
      ),
    }),
    { class: 'offered_product' },
  )
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  guards: [requireSelection],
  load: async () => {
    const getValues = () => ({ practiceKind, class: selectedClass.id, name: selectedClass.name })
    offeredProducts = (await sendRequest(listAddableProductsRequest, getValues)).products
  },
  view: () => html`
    ${pageHeader(selectedClass.name, {
      id: 'txt_namecass',
      back: goBack,
      leading: classPicture(selectedClass.name),
      subtitle: accountKindNames[practiceKind],
    })}
    <div id="ClassProduits_list">${offeredProducts?.map(offeredProductCard) ?? loadingMessage()}</div>
    ${offeredProducts?.length === 0 ? emptyState(Lang_txt[txt.noProducts]) : nothing}`,
})

// Exported under the names that the platform's documentation uses.
export { addProduct as function_go_addproduits, openProductAddition as function_selectClassP }
