// The screen with which a laboratory edits the price, the description and the visibility of a product in its catalogue.
import { html } from 'lit-html'
import './laboratory.css'
import { currencySymbol } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { discountedPrice, formatPrice } from '../core/formats/amounts'
import { cleanText } from '../core/formats/filters'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { classPicture } from '../core/lists/catalogue'
import { openScreen, reloadScreen } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { buttonWithStatus, card, field, pageFooter, pageHeader, switchWithStatus } from '../core/ui'
import { amountField, announceAmount } from '../core/ui/amountField'
import {
  changeCatalogueProductRequest,
  fetchOwnCatalogueRequest,
  showOrHideProductRequest,
} from '../core/wire/catalogues'
import { type Decoded, outcomes, separatedFields, text, yesNo } from '../core/wire/codec'
import { practiceKind, requireSelection, selectionEffectMs } from './ownCatalogue'

/** The parameters of the screen. */
const productCodec = separatedFields('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yesNo,
  description: text,
})
export type Product = Decoded<typeof productCodec>

export const openProductEditor = (product: Product): void =>
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
    params: productCodec.write(product),
  })

const product = productCodec.read(session.screenParams)

const toFormValues = ({ price, discount, description }: Pick<Product, 'price' | 'discount' | 'description'>) => ({
  // Price and discount are merged as one value, so that the user's discount is never combined with a colleague's price.
  prices: { price, discount },
  description,
})

const loaded = toFormValues(product)
/** What the user has changed in the form. */
const edited = toFormValues(product)

const changePrices = (price: string, typedDiscount: string) => {
  const discount = isDiscountTooHigh(price, typedDiscount) ? '0' : typedDiscount
  if (discount !== typedDiscount) announceAmount(Lang_txt[txt.discount], discount)
  edited.prices = { price, discount }
  redrawScreen()
}

/** Without a price, the user may still be typing it, so any discount is possible. */
export const isDiscountTooHigh = (price: string, discount: string): boolean =>
  Number(price) > 0 && Number(discount) >= Number(price)

const changeDescription = (typedText: string) => {
  edited.description = cleanText(typedText)
  redrawScreen()
}

const saveProduct = async () => {
  const { id } = product
  const { outcome } = await sendRequest(changeCatalogueProductRequest, async () => {
    const { products } = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
    const stored = toFormValues(products.find(item => item.id === id) ?? product)
    const { prices, description } = mergeChanges({ stored, loaded, edited })
    return { product: { id, description, ...pricesToSave(prices) } }
  })
  // If the user then reloads the editor, the catalogue opens instead.
  if (outcome === outcomes.done) session.screenParams = ''
  return outcome
}

export const pricesToSave = (prices: typeof edited.prices): typeof edited.prices => {
  const price = Number(prices.price) || 0
  const discount = Number(prices.discount) || 0
  // While the user types, `changePrices` resets such a discount, so here the price is missing.
  if (discount > price) return { price: '0', discount: '0' }
  return { price: String(price), discount: String(discount) }
}

const pricesCard = () => {
  const { price, discount } = edited.prices
  return card([
    field({ id: 'idinput_namep', label: Lang_txt[txt.menuProductName], value: product.name, readonly: true }),
    html`<div class="pair">
        ${amountField({
          id: 'idinput_prix',
          label: Lang_txt[txt.price],
          value: price,
          onInput: typedPrice => changePrices(typedPrice, discount),
        })}
        ${amountField({
          id: 'idinput_sold',
          label: `${Lang_txt[txt.discount]} (${currencySymbol()})`,
          value: discount,
          onInput: typedDiscount => changePrices(price, typedDiscount),
        })}
      </div>`,
    field({
      id: 'idinput_prixvent',
      label: Lang_txt[txt.sellingPrice],
      value: formatPrice(discountedPrice(price, discount)),
      readonly: true,
    }),
  ])
}

/** Unlike the rest of the form, the switch saves immediately. */
const visibilitySwitch = () =>
  switchWithStatus({
    id: 'id_BTN1_crcl_btn',
    knobId: 'id_BTN1_crcl',
    stateId: 'STATE_Btn_yn_aficheproduit',
    label: html`<strong>${Lang_txt[txt.activation]}</strong>`,
    isOn: product.shown,
    action: async () => {
      // Without a response, only the catalogue knows the new state, so it opens in place of the editor.
      session.screenParams = ''
      const { outcome, shown } = await sendRequest(showOrHideProductRequest, () => ({ id: product.id }))
      if (outcome === outcomes.done) product.shown = shown
      session.screenParams = productCodec.write(product)
      return outcome
    },
    onDone: outcome => (outcome === outcomes.done ? redrawScreen() : reloadScreen()),
  })

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  guards: [requireSelection],
  view: () => html`
    ${pageHeader(product.className, { id: 'txt_namecass', back: goBack, leading: classPicture(product.className) })}
    ${pricesCard()}
    ${card(visibilitySwitch())}
    ${field({
      id: 'idinput_discription',
      label: Lang_txt[txt.menuProductDescription],
      value: edited.description,
      multiline: true,
      // The URL of the request contains the description, and servers only accept URLs of limited length.
      maxlength: 600,
      onInput: changeDescription,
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
export {
  changePrices as clc_prixvent,
  openProductEditor as function_go_editproduits,
  saveProduct as function_Save_aficheproduit,
}
