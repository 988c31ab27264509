// Edits a product in the laboratory's catalogue for one kind of practice, for example its price, or whether dentists see it.
import { html } from 'lit-html'
import './laboratory.css'
import { currencySymbol } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { discountedPrice, formatPrice } from '../core/formats/amounts'
import { readCleanText } from '../core/formats/filters'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { buttonWithStatus, card, field, pageFooter, pageHeader } from '../core/ui'
import { amountField, announceAmount } from '../core/ui/amountField'
import { outcomes } from '../core/wire/codec'
import {
  changeCatalogueProductRequest,
  fetchOwnCatalogueRequest,
  showOrHideProductRequest,
} from '../core/wire/laboratoryMenus'
import { productClassIcon } from './labels'
import { practiceKind, requireSelectedProduct, type SelectedProduct, selectedProductCodec } from './ownCatalogue'
import { visibilitySwitch } from './visibilitySwitch'

const selectedProduct = selectedProductCodec.read(session.screenParams)
/** The product with the user's changes. */
const product = { ...selectedProduct }
/** The text in the field: with the currency at first, and without it once the user has changed an amount. */
let sellingPrice = formatPrice(discountedPrice(product.price, product.discount))

// ---- Changing the price and the discount ----

const pricesCard = () =>
  card([
    field({ id: 'idinput_namep', label: Lang_txt[txt.menuProductName], value: product.name, readonly: true }),
    html`<div class="pair">
        ${amountField({
          id: 'idinput_prix',
          label: Lang_txt[txt.price],
          value: product.price,
          onInput: price => changeAmounts(price, product.discount),
        })}
        ${amountField({
          id: 'idinput_sold',
          label: `${Lang_txt[txt.discount]} (${currencySymbol()})`,
          value: product.discount,
          onInput: discount => changeAmounts(product.price, discount),
        })}
      </div>`,
    field({ id: 'idinput_prixvent', label: Lang_txt[txt.sellingPrice], value: sellingPrice, readonly: true }),
  ])

const changeAmounts = (price: string, typedDiscount: string) => {
  const applied = applyDiscount(price, typedDiscount)
  if (applied.discount !== typedDiscount) announceAmount(Lang_txt[txt.discount], '0')
  Object.assign(product, { price, discount: applied.discount })
  sellingPrice = applied.sellingPrice
  redrawScreen()
}

export const applyDiscount = (price: string, typedDiscount: string) => {
  // Without a price, the user may still be typing it, so keep the discount.
  const isTooHigh = Number(price) > 0 && Number(typedDiscount) >= Number(price)
  const discount = isTooHigh ? '0' : typedDiscount
  return { discount, sellingPrice: discountedPrice(price, discount) }
}

// ---- Saving the form ----

const saveProduct = async () => {
  const { outcome } = await sendRequest(changeCatalogueProductRequest, async () => {
    const { products } = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
    const { prices, description } = mergeChanges({
      stored: toSavedValues(products.find(({ id }) => id === product.id) ?? selectedProduct),
      loaded: toSavedValues(selectedProduct),
      edited: toSavedValues(product),
    })
    return { product: { id: product.id, description, ...prices } }
  })
  // If the user then reloads the editor, the catalogue opens instead.
  if (outcome === outcomes.done) session.screenParams = ''
  return outcome
}

const toSavedValues = ({
  price,
  discount,
  description,
}: Pick<SelectedProduct, 'price' | 'discount' | 'description'>) => ({
  // Price and discount are merged as one value, so that the user's discount is never combined with a colleague's price.
  prices: priceAndDiscountToSave(price, discount),
  description,
})

export const priceAndDiscountToSave = (price: string, discount: string): { price: string; discount: string } => {
  const priceNumber = Number(price) || 0
  const discountNumber = Number(discount) || 0
  if (discountNumber > priceNumber) return { price: '0', discount: '0' }
  return { price: String(priceNumber), discount: String(discountNumber) }
}

// ---- The screen ----

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  guards: [requireSelectedProduct],
  view: () => html`
    ${pageHeader(product.className, { id: 'txt_namecass', back: goBack, leading: productClassIcon(product.className) })}
    ${pricesCard()}
    ${card(
      // Unlike the rest of the form, the switch saves immediately.
      visibilitySwitch({
        elementIds: { id: 'id_BTN1_crcl_btn', knobId: 'id_BTN1_crcl', stateId: 'STATE_Btn_yn_aficheproduit' },
        label: html`<strong>${Lang_txt[txt.activation]}</strong>`,
        item: product,
        toggleRequest: showOrHideProductRequest,
      }),
    )}
    ${field({
      id: 'idinput_discription',
      label: Lang_txt[txt.menuProductDescription],
      value: product.description,
      multiline: true,
      // The description is sent in the URL of the request, and servers only accept URLs of limited length.
      maxlength: 600,
      onInput: () => {
        product.description = readCleanText('idinput_discription')
        redrawScreen()
      },
    })}
    ${pageFooter(
      buttonWithStatus(Lang_txt_G[txtG.save], saveProduct, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'check',
        afterOutcome: { [outcomes.done]: goBack },
      }),
    )}`,
})

// Exported under the names that the platform's documentation uses.
export { applyDiscount as clc_prixvent, saveProduct as function_Save_aficheproduit }
