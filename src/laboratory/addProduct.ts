// Adds products to a class of the laboratory's catalogue, for example to "Repairs". The user selects a product from those
// that the platform offers for the class, and the added product opens in the editor.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { classPicture } from '../core/lists/catalogue'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { buttonWithStatus, card, emptyState, loadingMessage, oneAtATime, pageHeader, row } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { addCatalogueProductRequest, listAddableProductsRequest } from '../core/wire/laboratoryMenus'
import type { ResponseOf } from '../core/wire/verb'
import { openProductEditor, practiceKind, requireSelection, selectedClassCodec } from './ownCatalogue'

type OfferedProduct = ResponseOf<typeof listAddableProductsRequest>['products'][number]

const selectedClass = selectedClassCodec.read(session.screenParams)
let offeredProducts: OfferedProduct[] | undefined

/** New products have no price, discount or description until the user enters them in the editor. */
const initialValues = { price: '0', discount: '0', description: '' }

const productCard = (product: OfferedProduct, index: number) => {
  const { name } = product
  /** In the laboratory's catalogue, the added product has an id of its own. */
  let addedId = ''
  const addProduct = async () => {
    const { outcome, id } = await addProductToCatalogue(product)
    addedId = id
    return outcome
  }
  const openAddedProduct = () =>
    openProductEditor({ ...initialValues, className: selectedClass.name, id: addedId, name, shown: false })

  return card(
    row({
      id: `aficheproduits_${index}`,
      title: `${index + 1}. ${name}`,
      text: `${Lang_txt[txt.price]} ${initialValues.price} · ${Lang_txt[txt.discount]} ${initialValues.discount}`,
      trailing: buttonWithStatus(
        html`<span class="unseen">${Lang_txt[txt.add]}, ${name}</span>`,
        oneAtATime(addProduct),
        {
          id: `id_BTN_add_produits_${index}`,
          stateId: `STATE_Btn_add_produits_${index}`,
          icon: 'plus',
          afterOutcome: { [outcomes.done]: openAddedProduct },
        },
      ),
    }),
    { class: 'offered_product' },
  )
}

const addProductToCatalogue = ({ id, name }: OfferedProduct) =>
  sendRequest(addCatalogueProductRequest, () => ({
    product: { ...initialValues, class: selectedClass.id, name, offered: id },
    practiceKind,
  }))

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
    <div id="ClassProduits_list">${offeredProducts?.map(productCard) ?? loadingMessage()}</div>
    ${offeredProducts?.length === 0 ? emptyState(Lang_txt[txt.noProducts]) : nothing}`,
})

// Exported under the name that the platform's documentation uses.
export { addProductToCatalogue as function_go_addproduits }
