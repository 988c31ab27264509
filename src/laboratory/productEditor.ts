// Edits a product of the laboratory's catalogue: its price, its discount, its description, and whether dentists see it.
import { html } from 'lit-html'
import './laboratory.css'
import { currencySymbol } from '../core/account'
import { goBack, leaveScreen } from '../core/back'
import { discountedPrice, formatPrice } from '../core/formats/amounts'
import { createDiscountValidator } from '../core/formats/discount'
import { readCleanText } from '../core/formats/filters'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { menuTab, sectionMenu } from '../core/menus'
import { waitUntilScreenCloses } from '../core/navigation'
import { createEditMerger } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { buttonWithStatus, card, field, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { outcomes } from '../core/wire/codec'
import {
  changeCatalogueProductRequest,
  type EditableProduct,
  showOrHideProductRequest,
} from '../core/wire/laboratoryMenus'
import { productClassIcon } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { applyDiscount, priceAndDiscountToSave } from './prices'
import { deselectProduct, requireSelectedProduct, type SelectedProduct } from './screenParams'
import { visibilitySwitch } from './visibilitySwitch'

/** The product whose values the form displays. */
let product: SelectedProduct
/** The displayed price after the discount. */
let sellingPrice: string
let isLoaded = false

/** Fills the form with the values of a product. */
const showProduct = (productToShow: SelectedProduct) => {
  product = productToShow
  sellingPrice = formatPrice(discountedPrice(product.price, product.discount))
}

// ---- Loading and saving ----

/** Leaves the screen with a message that the product no longer exists. Never resolves, so that callers don't continue. */
const leaveDeletedProduct = () => {
  persistent.flashMessage = 'gone'
  leaveScreen()
  return waitUntilScreenCloses()
}

/** Returns the product with its current values on the servers. If it was deleted, leaves the screen with a message. */
const fetchProduct = async (): Promise<EditableProduct> => {
  const { products } = await fetchOwnCatalogue()
  const storedProduct = products.find(({ id }) => id === product.id)
  if (storedProduct) return storedProduct
  return leaveDeletedProduct()
}

/** Returns the values that the save button saves, so that `productForm` can merge them with a colleague's changes. */
const toMergeableValues = ({
  price,
  discount,
  description,
}: Pick<EditableProduct, 'price' | 'discount' | 'description'>) => ({
  // Price and discount are merged as one value, so that the user's discount is never combined with a colleague's price.
  prices: priceAndDiscountToSave(price, discount),
  description,
})

/** Saving this form only changes the values that the user has edited, because a colleague may have edited others. */
const productForm = createEditMerger({
  fetchStoredValues: async () => toMergeableValues(await fetchProduct()),
  getFormValues: () => toMergeableValues(product),
})

/** Converts the values of the form to those of the request. */
const toRequestValues = ({ prices, description }: ReturnType<typeof toMergeableValues>) => ({
  product: { id: product.id, description, ...prices },
})

/**
 * Saves the prices and the description, and returns the outcome. `productForm.save` merges them with the changes of
 * colleagues, so that only what the user has changed is overwritten.
 */
const saveProduct = async () => {
  const outcome = await productForm.save(toRequestValues, getValues =>
    sendRequest(changeCatalogueProductRequest, getValues),
  )
  if (outcome === outcomes.done) deselectProduct()
  return outcome
}

// ---- The form ----

/** Updates the selling price while the user types a price or a discount. A discount that is too high becomes 0. */
const changeAmount = (name: 'price' | 'discount', amount: string) => {
  product[name] = amount
  const applied = applyDiscount(product.price, product.discount)
  product.discount = applied.discount
  sellingPrice = applied.sellingPrice
  redrawScreen()
}

/** Stores the description while the user types, without characters that the servers don't accept. */
const changeDescription = () => {
  product.description = readCleanText('idinput_discription')
  redrawScreen()
}

/** Renders the name of the product, which can't be changed, with fields for its price and its discount. */
const pricesCard = () => {
  const maxDigits = 12
  const priceField = amountField({
    id: 'idinput_prix',
    label: Lang_txt[txt.price],
    value: product.price,
    onInput: amount => changeAmount('price', amount),
    maxDigits,
  })
  const discountField = amountField({
    id: 'idinput_sold',
    label: `${Lang_txt[txt.discount]} (${currencySymbol()})`,
    value: product.discount,
    validate: createDiscountValidator(product.price),
    onInput: amount => changeAmount('discount', amount),
    maxDigits,
  })
  return card([
    field({ id: 'idinput_namep', label: Lang_txt[txt.menuProductName], value: product.name, readonly: true }),
    html`<div class="pair">
        ${priceField}
        ${discountField}
      </div>`,
    field({ id: 'idinput_prixvent', label: Lang_txt[txt.sellingPrice], value: sellingPrice, readonly: true }),
  ])
}

/** Returns whether dentists currently see the product. A colleague may have changed that since the screen was loaded. */
const fetchVisibility = async () => (await fetchProduct()).shown

/** Returns the switch that shows the product to dentists or hides it. Unlike the rest of the form, it saves immediately. */
const visibilityCard = () =>
  card(
    visibilitySwitch({
      elementIds: {
        button: 'id_BTN1_crcl_btn',
        knob: 'id_BTN1_crcl',
        stateIcon: 'STATE_Btn_yn_aficheproduit',
      },
      label: html`<strong>${Lang_txt[txt.activation]}</strong>`,
      item: product,
      toggleRequest: showOrHideProductRequest,
      fetchCurrentVisibility: fetchVisibility,
      onChange: isVisible => {
        product.shown = isVisible
        redrawScreen()
      },
    }),
  )

/** The description is sent in the URL of the request, and servers only accept URLs of limited length. */
const maxDescriptionLength = 600

/** Returns the whole form, with the button that saves the prices and the description. */
const editForm = () => html`
    ${pricesCard()}
    ${visibilityCard()}
    ${field({
      id: 'idinput_discription',
      label: Lang_txt[txt.menuProductDescription],
      value: product.description,
      multiline: true,
      maxlength: maxDescriptionLength,
      onInput: changeDescription,
    })}
    ${pageFooter(
      buttonWithStatus(Lang_txt_G[txtG.save], saveProduct, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'check',
        afterOutcome: { [outcomes.done]: goBack },
      }),
    )}`

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  guards: [requireSelectedProduct(showProduct)],
  load: async () => {
    // The prices and the description may have changed since the user selected the product.
    const storedProduct = await fetchProduct()
    showProduct({ ...product, ...storedProduct })
    productForm.setBaseline(toMergeableValues(storedProduct))
    isLoaded = true
  },
  view: () => html`
    ${pageHeader(product.className, { id: 'txt_namecass', back: goBack, leading: productClassIcon(product.className) })}
    ${isLoaded ? editForm() : loadingMessage()}`,
})

// Exported under the name that the platform's documentation uses.
export { saveProduct as function_Save_aficheproduit }
