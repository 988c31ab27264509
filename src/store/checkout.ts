// The footer of a product's page, where the user adds the product to the cart or orders it. Each order is for one product: the
// cart can't be ordered as a whole.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight } from '../core/account/rights'
import { isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  button,
  buttonWithStatus,
  type IconName,
  iconForRequestState,
  notice,
  pageFooter,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { storeRights } from '../core/wire/rights'
import {
  listPaymentModesRequest,
  noPaymentModesCodes,
  type PaymentMode,
  paymentModes,
  placeOrderRequest,
} from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { addToCart, removeFromCart } from './cart'
import { afterTapEffect, readStoreConfig, saveQuantityAndOption, storeScreens } from './navigation'
import { mustSelectOption, optionAndQuantity, product, selectedUnitPrice, selection } from './productSelection'

type AccountPayments = ResponseOf<typeof listPaymentModesRequest>

/** The current step of the order, with the values that its view shows. */
type Checkout =
  | { step: 'selecting' }
  | { step: 'noPaymentModes'; reason: string }
  | { step: 'choosing'; payments: AccountPayments }
  /** `usedCredit` is the used part of a limited credit, in percent, if the order is paid by this credit. */
  | { step: 'confirming'; mode: PaymentMode; usedCredit?: string }
  | { step: 'sending'; state: 'busy' | WriteOutcome }

let checkout: Checkout = { step: 'selecting' }

const setCheckout = (next: Checkout) => {
  checkout = next
  redrawScreen()
}

export const orderFooter = () => {
  if (isZeroOrMissing(product.stock)) return nothing
  if (isGuest()) return guestFooter()
  if (!hasAnyRight(storeRights.buy) || !readStoreConfig().acceptsOrders) return nothing
  return pageFooter(html`<div class="order_footer">${checkoutView()}</div>`, { id: 'footer_comande' })
}

const checkoutView = () => {
  if (mustSelectOption()) return optionAndQuantity()
  switch (checkout.step) {
    case 'selecting':
      return [optionAndQuantity(), selectionButtons()]
    case 'noPaymentModes':
      return notice(checkout.reason, 'red')
    case 'choosing':
      return [optionAndQuantity(), paymentModeButtons(checkout.payments)]
    case 'confirming':
      return [optionAndQuantity(), confirmationButtons(checkout.mode, checkout.usedCredit)]
    case 'sending':
      return html`<p class="sending">${iconForRequestState(checkout.state)}</p>`
  }
}

// ---- Adding the product to the cart, or starting the order ----

const selectionButtons = () => html`
  <div class="pair">
    ${buttonWithStatus(Lang_txt[txt.addToCart], addSelectionToCart, {
      id: 'Btn_idSave2',
      kind: 'secondary',
      // The reloaded page keeps the selection.
      afterOutcome: { [outcomes.done]: reloadScreen },
    })}
    ${buttonWithStatus(Lang_txt[txt.sendOrder], loadPaymentModes, { id: 'Btn_idSave' })}
  </div>`

const addSelectionToCart = async () => {
  const quantity = String(selection.quantity)
  const option = selection.option?.id ?? ''
  if (addToCart({ product: product.id, quantity, option })) {
    saveQuantityAndOption(quantity, option)
    return outcomes.done
  }
  // The cart already contains the product with this option.
  openScreen(storeScreens.cart, afterTapEffect)
  return waitUntilScreenCloses()
}

/** There is no outcome for the tapped button to display, because the next step replaces the button. */
const loadPaymentModes = async (): Promise<undefined> => {
  const payments = await sendRequest(listPaymentModesRequest, () => ({}), {
    codes: [successCode, ...Object.values(noPaymentModesCodes)],
  })
  if (payments.code === successCode) {
    setCheckout({ step: 'choosing', payments })
    return
  }
  const isSuspended = payments.code === noPaymentModesCodes.suspended
  const reason = isSuspended ? Lang_txt[txt.paymentMethodsDisabled] : Lang_txt[txt.noPaymentMethods]
  setCheckout({ step: 'noPaymentModes', reason })
  reloadScreen(2500)
}

// ---- Choosing the payment mode ----

/** Returns the payment modes that both the store and the account allow. The store's settings call credit "Dette" (debt). */
const allowedPaymentModes = ({ cash, credit, visa, paypal }: AccountPayments) => {
  const store = readStoreConfig()
  const hasCredit = credit !== undefined && !(credit.limited && Number(credit.used) > 100)
  const isAllowed: Record<PaymentMode, boolean> = {
    Especes: store.acceptsCash && cash,
    Credit: store.acceptsCredit && hasCredit,
    Visa: store.acceptsVisa && visa !== '',
    Paypal: store.acceptsPaypal && paypal !== '',
  }
  return paymentModes.filter(mode => isAllowed[mode])
}

const paymentLabels = (): Record<PaymentMode, { name: string; icon: IconName }> => ({
  Especes: { name: Lang_txt[txt.cash], icon: 'wallet' },
  Credit: { name: Lang_txt[txt.credit], icon: 'percent' },
  Visa: { name: Lang_txt[txt.visaCard], icon: 'card' },
  Paypal: { name: Lang_txt[txt.paypal], icon: 'globe' },
})

const choosePaymentMode = (mode: PaymentMode, { credit }: AccountPayments) =>
  // Not at once, because the button that sends the order takes the place of the tapped one, and a double tap would hit both.
  runWhenPressEffectEnds(() => {
    const usedCredit = mode === 'Credit' && credit?.limited ? credit.used : undefined
    setCheckout({ step: 'confirming', mode, usedCredit })
  })

const paymentModeButtons = (payments: AccountPayments) => {
  const modeButton = (mode: PaymentMode) => {
    const { name, icon } = paymentLabels()[mode]
    const handleTap = tapHandlerWithPressEffect(() => choosePaymentMode(mode, payments))
    return button(name, handleTap, {
      id: `option${mode}`,
      kind: 'secondary',
      icon,
      // The app can't take these payments yet.
      disabled: mode === 'Visa' || mode === 'Paypal',
    })
  }
  return html`
    <p class="asked">${Lang_txt[txt.choosePaymentMethod]}</p>
    <div class="pair">${allowedPaymentModes(payments).map(modeButton)}</div>`
}

// ---- Sending the order ----

const confirmationButtons = (mode: PaymentMode, usedCredit?: string) => html`
  ${usedCredit ? html`<p class="credit">${Lang_txt[txt.usedCredit]} <strong>${usedCredit}%</strong></p>` : nothing}
  <div class="pair">
    ${button(Lang_txt_G[txtG.cancel], () => reloadScreen(), { kind: 'secondary' })}
    ${button(Lang_txt[txt.confirmOrder], () => sendOrder(mode), { icon: 'check' })}
  </div>`

const sendOrder = async (mode: PaymentMode): Promise<void> => {
  const { id } = product
  const { quantity, option = { id: '', label: '' } } = selection
  const order = { id, quantity: String(quantity), unitPrice: selectedUnitPrice(), mode, option }
  setCheckout({ step: 'sending', state: 'busy' })
  // If the app loses the network, it then returns to the list of orders, where the user sees whether this one was placed.
  session.contentScreen = storeScreens.orders
  const { outcome } = await sendRequest(placeOrderRequest, () => order, {
    fallback: () => openScreen(storeScreens.orders, { target: 'content' }),
  })
  setCheckout({ step: 'sending', state: outcome })
  if (outcome === outcomes.done) {
    removeFromCart({ product: id, option: option.id })
    openScreen(storeScreens.orders, { target: 'content', delayMs: 1500 })
  } else setTimeout(setCheckout, 500, { step: 'selecting' })
}

// Exported under the names that the platform's documentation uses.
export {
  choosePaymentMode as function_Selcle_ModPayment,
  loadPaymentModes as function_InfoListModPayementCompteGeneral,
  sendOrder as function_STORSCommandProduits,
}
