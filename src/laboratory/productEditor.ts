// What a product of the menu costs, what is said about it, and whether dentists see it.
import { html } from 'lit-html'
import './laboratory.css'
import { currencySymbol } from '../core/account'
import { goBack, leaveScreen } from '../core/back'
import { formatPrice, netPrice } from '../core/formats/amounts'
import { discountError } from '../core/formats/discount'
import { filter_txt1 } from '../core/formats/filters'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { function_MENU, menuTab } from '../core/menus'
import { waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { mergingForm } from '../core/request/mergingForm'
import { defineScreen, draw } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { card, field, loadingState, outcomeButton, pageFooter, pageHeader } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { outcomes } from '../core/wire/codec'
import {
  lab_list_ClassProduits_aficheproduits_edit,
  lab_list_ClassProduits_aficheproduits_yn,
  type MenuProduct,
} from '../core/wire/laboratoryMenus'
import { fetchMenu } from './menu'
import { clc_prixvent, pricesToSave } from './prices'
import { type PickedProduct, pickedProductCodec, requireLaboratoryParams } from './screenParams'
import { visibilitySwitch } from './visibilitySwitch'
import { productClassArt } from './words'

let product: PickedProduct
let net: string
let loaded = false

const showProduct = (next: PickedProduct) => {
  product = next
  net = formatPrice(netPrice(next.price, next.discount))
}

/** A price and its discount are one thing. */
const changeable = ({ price, discount, description }: Pick<MenuProduct, 'price' | 'discount' | 'description'>) => ({
  worth: pricesToSave(price, discount),
  description,
})

/** As the menu holds it by now. */
const fetchProduct = async (): Promise<MenuProduct> => {
  const { products } = await fetchMenu()
  const found = products.find(({ id }) => id === product.id)
  if (found) return found
  persistent.flashMessage = 'gone'
  leaveScreen()
  return waitForNextScreen()
}
const edit = mergingForm({ read: async () => changeable(await fetchProduct()), mine: () => changeable(product) })

const typeAmount = (name: 'price' | 'discount') => (typed: string) => {
  product[name] = typed
  const next = clc_prixvent(product.price, product.discount)
  product.discount = next.discount
  net = next.net
  draw()
}

const typeDescription = () => {
  product.description = filter_txt1('idinput_discription')
  draw()
}

/** Every attempt sends what the form holds by then. */
const function_Save_aficheproduit = async () => {
  const outcome = await edit.save(
    ({ worth, description }) => ({ product: { id: product.id, description, ...worth } }),
    values => ask(lab_list_ClassProduits_aficheproduits_edit, values),
  )
  if (outcome === outcomes.done) session.screenParams = ''
  return outcome
}

const amount = (name: 'price' | 'discount', id: string, label: string, refuses?: ReturnType<typeof discountError>) =>
  amountField({ id, label, value: product[name], validate: refuses, onInput: typeAmount(name), maxDigits: 12 })

const form = () => html`
    ${card([
      field({ id: 'idinput_namep', label: Lang_txt[txt.menuProductName], value: product.name, readonly: true }),
      html`<div class="pair">
        ${amount('price', 'idinput_prix', Lang_txt[txt.price])}
        ${amount('discount', 'idinput_sold', `${Lang_txt[txt.discount]} (${currencySymbol()})`, discountError(product.price))}
      </div>`,
      field({ id: 'idinput_prixvent', label: Lang_txt[txt.sellingPrice], value: net, readonly: true }),
    ])}
    ${card(
      visibilitySwitch({
        id: 'id_BTN1_crcl_btn',
        knobId: 'id_BTN1_crcl',
        stateId: 'STATE_Btn_yn_aficheproduit',
        label: html`<strong>${Lang_txt[txt.activation]}</strong>`,
        item: product,
        verb: lab_list_ClassProduits_aficheproduits_yn,
        stands: async () => (await fetchProduct()).shown,
        onFlipped: shown => {
          product.shown = shown
          draw()
        },
      }),
    )}
    ${field({
      id: 'idinput_discription',
      label: Lang_txt[txt.menuProductDescription],
      value: product.description,
      multiline: true,
      // Servers take no address that is much longer.
      maxlength: 600,
      onInput: typeDescription,
    })}
    ${pageFooter(
      outcomeButton(Lang_txt_G[txtG.save], function_Save_aficheproduit, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'check',
        afterOutcome: { [outcomes.done]: goBack },
      }),
    )}`

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  guards: [requireLaboratoryParams(pickedProductCodec, 7, showProduct)],
  load: async () => {
    const saved = await fetchProduct()
    showProduct({ ...product, ...saved })
    edit.setBaseline(changeable(saved))
    loaded = true
  },
  view: () => html`
    ${pageHeader(product.className, { id: 'txt_namecass', back: goBack, leading: productClassArt(product.className) })}
    ${loaded ? form() : loadingState()}`,
})
