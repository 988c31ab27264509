// The footer of a product's page, where the user orders the product. The footer has a view for each step of the checkout.
import { html, nothing } from 'lit-html'
import { openScreenThatReturnsHere } from '../core/back'
import { formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import {
  badge,
  button,
  buttonWithStatus,
  type IconName,
  icon,
  liveText,
  notice,
  pageFooter,
  progressBar,
  uiText,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { PaymentMode } from '../core/wire/store'
import { addToCart } from './cart'
import { type CheckoutAt, checkout, choosePaymentMode, loadPaymentModes, sendOrder } from './checkout'
import { isLoaded, purchase } from './currentProduct'
import { orderNotice } from './orderNotice'
import { unitPriceWithOption } from './prices'
import { mustSelectOption, optionAndQuantity, totalPrice } from './purchaseControls'
import { afterTapEffect, storeScreens } from './screens'

const paymentLabels = (): Record<PaymentMode, { name: string; icon: IconName }> => ({
  Especes: { name: Lang_txt[txt.cash], icon: 'wallet' },
  Credit: { name: Lang_txt[txt.credit], icon: 'percent' },
  Visa: { name: Lang_txt[txt.visaCard], icon: 'card' },
  Paypal: { name: Lang_txt[txt.paypal], icon: 'globe' },
})

const addPurchaseToCart = async () => {
  const { id, option, quantity } = purchase
  const isAdded = addToCart({ product: id, quantity: String(quantity), option: option?.id ?? '' })
  if (isAdded) {
    redrawScreen()
    return outcomes.done
  }
  // The cart already contains the product with this option, so open the cart. The button stays busy until then.
  openScreenThatReturnsHere(storeScreens.cart, afterTapEffect)
  return waitUntilScreenCloses()
}

const startCheckout = async () => {
  await loadPaymentModes()
  // There is no outcome to display, because the next step has replaced the button.
  return undefined
}

const orderButtons = () => html`
  ${optionAndQuantity()}
  <div class="pair" ?hidden=${mustSelectOption()}>
    ${buttonWithStatus(Lang_txt[txt.addToCart], addPurchaseToCart, { id: 'Btn_idSave2', kind: 'secondary' })}
    ${buttonWithStatus(Lang_txt[txt.sendOrder], startCheckout, { id: 'Btn_idSave' })}
  </div>`

const cancelCheckout = () => {
  // Make the shell restore the scroll position. Otherwise, it wouldn't do so if the user has changed the quantity.
  mainWindow().isReturning = true
  reloadScreen()
}

export const getCancelCheckoutAction = (): (() => void) | undefined => {
  const canCancel = checkout.step === 'choosing' || checkout.step === 'confirming'
  return canCancel ? cancelCheckout : undefined
}

const cancelButton = (kind: 'secondary' | 'quiet') => button(Lang_txt_G[txtG.cancel], cancelCheckout, { kind })

/** Until the user has finished the step, `data-first` keeps advertisements from opening. */
const stepText = (content: unknown) => html`<p class="asked" data-first>${content}</p>`

const paymentModeView = (choice: CheckoutAt<'choosing'>) => {
  const { modes, unavailableMode } = choice
  const labels = paymentLabels()
  const modeButton = (mode: PaymentMode) =>
    button(labels[mode].name, () => choosePaymentMode(choice, mode), {
      id: `option${mode}`,
      kind: 'secondary',
      icon: labels[mode].icon,
    })
  return html`
    ${stepText(modes.length ? Lang_txt[txt.choosePaymentMethod] : Lang_txt[txt.noPaymentMethods])}
    ${unavailableMode ? notice(`${labels[unavailableMode].name} : ${uiText('unavailable')}`, 'orange') : nothing}
    <div class="pair">
      ${modes.map(modeButton)}
    </div>
    ${cancelButton('quiet')}`
}

const usedCreditView = (percentage: string) => {
  const label = Lang_txt[txt.usedCredit]
  return html`<p class="credit">${label} <strong>${percentage}%</strong></p> ${progressBar(Number(percentage), 100, label)}`
}

const confirmationView = ({ mode, usedCredit }: CheckoutAt<'confirming'>) => {
  const { option, quantity } = purchase
  // Products without a price have no total.
  const total = totalPrice()
  const orderSummary = html`
    ${option ? badge(option.label) : nothing}
    ${quantity} × ${formatPriceOrDash(unitPriceWithOption(purchase))}
    ${total ? html`= <strong>${formatPrice(total)}</strong>` : nothing}
    <span class="mode">${paymentLabels()[mode].name}</span>
  `
  return html`
    ${stepText(orderSummary)}
    ${usedCredit ? usedCreditView(usedCredit) : nothing}
    <div class="pair">
      ${cancelButton('secondary')}
      ${button(Lang_txt[txt.confirmOrder], () => sendOrder(mode), { icon: 'check' })}
    </div>`
}

const busyView = () => html`<p class="sending"><span class="ring"></span> ${liveText(uiText('busy'))}</p>`

/** Both steps use this template. Otherwise, lit-html would replace the busy button with a new one that could be tapped again. */
const noticeAndOrderButtons = (noticeAbove: unknown) =>
  html`${noticeAbove}${purchase.stock > 0 ? orderButtons() : nothing}`

const checkoutView = () => {
  switch (checkout.step) {
    case 'ready':
      return noticeAndOrderButtons(orderNotice(checkout.refusedOrder))
    case 'loadingPaymentModes':
      return noticeAndOrderButtons(nothing)
    case 'noPaymentModes':
      return notice(checkout.reason, 'red')
    case 'choosing':
      return paymentModeView(checkout)
    case 'confirming':
      return confirmationView(checkout)
    case 'sending':
      return busyView()
    case 'placed':
      return html`<p class="sending">${icon('check-circle')} ${liveText(uiText('done'))}</p>`
  }
}

export const orderFooter = () => {
  const isOrdering = checkout.step !== 'ready' || checkout.refusedOrder !== undefined
  const isSoldOut = isLoaded && purchase.stock <= 0
  if (isSoldOut && !isOrdering) return nothing
  const view = isLoaded ? checkoutView() : busyView()
  return pageFooter(html`<div class="order_footer">${view}</div>`, { id: 'footer_comande' })
}
