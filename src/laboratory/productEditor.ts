// Edits a product in the laboratory's catalogue for one kind of practice, for example its price, or whether dentists see it.
import { html } from 'lit-html'
import './laboratory.css'
import { currencySymbol } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack, leaveScreen } from '../core/back'
import { discountedPrice, formatPrice, toNumber } from '../core/formats/amounts'
import { readCleanText } from '../core/formats/filters'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { waitUntilScreenCloses } from '../core/navigation'
import { mergeAndSave } from '../core/request/mergeAndSave'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { buttonWithStatus, card, field, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { amountField, announceChangedAmount, discountError, isDiscountTooHigh } from '../core/ui/amountField'
import { outcomes } from '../core/wire/codec'
import {
  changeCatalogueProductRequest,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  showOrHideProductRequest,
} from '../core/wire/laboratoryMenus'
import { productClassIcon } from './labels'
import { practiceKind, requireSelectedProduct, selectedProductCodec } from './ownCatalogue'
import { visibilitySwitch } from './visibilitySwitch'

const { id: productId, className } = selectedProductCodec.read(session.screenParams)
/** The product as it was loaded, and with the user's changes. Undefined until it has loaded. */
let form: { loaded: EditableProduct; edited: EditableProduct } | undefined
/** The text in the field: with the currency at first, and without it once the user has changed an amount. */
let sellingPrice = ''
/** The discount when the user entered the price field. It returns if a price that has reset it gets high enough while they type. */
let discountBeforeTyping: string | undefined

const fetchProduct = async (): Promise<EditableProduct> => {
  const { products } = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
  const storedProduct = products.find(({ id }) => id === productId)
  if (storedProduct) return storedProduct
  // The product was deleted. Leave the screen, and never resolve, so that callers don't continue.
  leaveScreen()
  return waitUntilScreenCloses()
}

// ---- Changing the price and the discount ----

const discountLabel = () => `${Lang_txt[txt.discount]} (${currencySymbol()})`

const pricesCard = (product: EditableProduct) => {
  const maxDigits = 12
  const priceField = amountField({
    id: 'idinput_prix',
    label: Lang_txt[txt.price],
    value: product.price,
    onInput: price => {
      const previousDiscount = product.discount
      // While the user types 600, a discount of 50 is reset at the 6, and has to return at the next digit.
      changeAmounts(product, price, discountBeforeTyping ?? previousDiscount)
      const { discount } = product
      if (discount !== previousDiscount)
        announceChangedAmount(discountLabel(), discount, () => product.discount === discount)
    },
    maxDigits,
  })
  const discountField = amountField({
    id: 'idinput_sold',
    label: discountLabel(),
    value: product.discount,
    validate: discount => discountError(discount, product.price),
    onInput: discount => changeAmounts(product, product.price, discount),
    maxDigits,
  })
  const rememberDiscount = () => {
    discountBeforeTyping = product.discount
  }
  return card([
    field({ id: 'idinput_namep', label: Lang_txt[txt.menuProductName], value: product.name, readonly: true }),
    html`<div class="pair" @focusin=${rememberDiscount}>
        ${priceField}
        ${discountField}
      </div>`,
    field({ id: 'idinput_prixvent', label: Lang_txt[txt.sellingPrice], value: sellingPrice, readonly: true }),
  ])
}

const changeAmounts = (product: EditableProduct, price: string, typedDiscount: string) => {
  const applied = applyDiscount(price, typedDiscount)
  Object.assign(product, { price, discount: applied.discount })
  sellingPrice = applied.sellingPrice
  redrawScreen()
}

export const applyDiscount = (price: string, typedDiscount: string) => {
  // Reset the discount if the price is no longer above it. Keep it if there is no price yet.
  const discount = isDiscountTooHigh(typedDiscount, price) ? '0' : typedDiscount
  return { discount, sellingPrice: discountedPrice(price, discount) }
}

// ---- The switch, which saves immediately, unlike the rest of the form ----

const visibilityCard = (product: EditableProduct) =>
  card(
    visibilitySwitch({
      elementIds: { id: 'id_BTN1_crcl_btn', knobId: 'id_BTN1_crcl', stateId: 'STATE_Btn_yn_aficheproduit' },
      label: html`<strong>${Lang_txt[txt.activation]}</strong>`,
      item: product,
      toggleRequest: showOrHideProductRequest,
      fetchCurrentVisibility: async () => (await fetchProduct()).shown,
      onChange: isVisible => {
        product.shown = isVisible
        redrawScreen()
      },
    }),
  )

// ---- Saving the form ----
// This only replaces the values that the user has edited, because a colleague may have edited others.
//
//   The change                                     The button shows   Then the app opens
//   is saved, or a colleague has made the same     done               the catalogue
//   is refused                                     refused            nothing, so the user can try again
//   is for a product that was deleted                                 the catalogue, with a message
//   may be saved, but no response says so                             this screen or a connection test, with a notice to check

const saveButton = (editedProduct: EditableProduct, loadedProduct: EditableProduct) =>
  buttonWithStatus(Lang_txt_G[txtG.save], () => saveProduct(editedProduct, loadedProduct), {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'check',
    afterOutcome: { [outcomes.done]: goBack },
  })

const saveProduct = async (editedProduct: EditableProduct, loadedProduct: EditableProduct) => {
  // `editedProduct` has only the first digits of a price that is too long.
  const invalidPrice = document.querySelector<HTMLElement>('#idinput_prix[aria-invalid]')
  if (invalidPrice) {
    invalidPrice.focus()
    return undefined
  }
  const { outcome } = await mergeAndSave(changeCatalogueProductRequest, {
    loadedValues: toMergeableValues(loadedProduct),
    getEditedValues: () => toMergeableValues(editedProduct),
    fetchStoredValues: async () => toMergeableValues(await fetchProduct()),
    toRequestValues: ({ prices, description }) => ({ product: { id: productId, description, ...prices } }),
  })
  // If the user then reloads the editor, the catalogue opens instead.
  if (outcome === outcomes.done) session.screenParams = ''
  return outcome
}

const toMergeableValues = ({ price, discount, description }: EditableProduct) => ({
  // Price and discount are merged as one value, so that the user's discount is never combined with a colleague's price.
  prices: priceAndDiscountToSave(price, discount),
  description,
})

export const priceAndDiscountToSave = (price: string, discount: string): { price: string; discount: string } => {
  const priceNumber = toNumber(price) || 0
  const discountNumber = toNumber(discount) || 0
  // Users can't enter a discount equal to the price, but the servers may have stored one. Keep it.
  if (discountNumber > priceNumber) return { price: '0', discount: '0' }
  return { price: String(priceNumber), discount: String(discountNumber) }
}

// ---- The screen ----

const editForm = (product: EditableProduct, loadedProduct: EditableProduct) => html`
    ${pricesCard(product)}
    ${visibilityCard(product)}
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
    ${pageFooter(saveButton(product, loadedProduct))}`

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  guards: [requireSelectedProduct],
  load: async () => {
    const product = await fetchProduct()
    sellingPrice = formatPrice(discountedPrice(product.price, product.discount))
    form = { loaded: product, edited: { ...product } }
  },
  view: () => html`
    ${pageHeader(className, { id: 'txt_namecass', back: goBack, leading: productClassIcon(className) })}
    ${form ? editForm(form.edited, form.loaded) : loadingMessage()}`,
})

// Exported under the names that the platform's documentation uses.
export { applyDiscount as clc_prixvent, saveProduct as function_Save_aficheproduit }
