// The footer of a product's page, where the user adds the product to the cart or orders it. It has a view for each step. Each
// order is for one product: the cart can't be ordered as a whole.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { openScreenThatReturnsHere } from '../core/back'
import { formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { capitalize } from '../core/formats/strings'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { redrawScreen } from '../core/screen'
import { keepScrollPositionOnReload } from '../core/shell'
import { session } from '../core/storage/stores'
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
import { successCode } from '../core/wire/responseCodes'
import { listPaymentModesRequest, noPaymentModesCodes, type PaymentMode, paymentModes } from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { addToCart } from './cart'
import { afterTapEffect, saveQuantityAndOption, storeScreens } from './navigation'
import { placeOrderOnce } from './placeOrder'
import { unitPriceWithOption } from './prices'
import {
  currentPurchase,
  loadProduct,
  mustSelectOption,
  optionAndQuantity,
  type Purchase,
  totalPrice,
} from './productSelection'
import { accountMayOrder, readStoreConfig, userMayOrder } from './storeAccess'

/** The current step of the order, with the values that its view shows. */
type Checkout =
  /** `refusedOrder` is the user's last order, if the store has refused it. */
  | { step: 'ready'; refusedOrder?: Purchase }
  | { step: 'loadingPaymentModes' }
  | { step: 'noPaymentModes'; reason: string }
  /** `unavailableMode` is a mode that the user has tapped, but that can't be used yet. */
  | { step: 'choosing'; modes: PaymentMode[]; usedCredit?: string; unavailableMode?: PaymentMode }
  /** `usedCredit` is the used part of a limited credit, in percent, if the order is paid by this credit. */
  | { step: 'confirming'; mode: PaymentMode; usedCredit?: string }
  | { step: 'sending' }
  | { step: 'placed' }
type CheckoutAt<Step extends Checkout['step']> = Extract<Checkout, { step: Step }>

let checkout: Checkout = { step: 'ready' }

const setCheckout = (next: Checkout) => {
  checkout = next
  redrawScreen()
}

// ---- The footer ----

export const orderFooter = () => {
  const isSoldOut = currentPurchase !== undefined && currentPurchase.stock <= 0
  if (isGuest()) return currentPurchase && !isSoldOut ? guestFooter() : nothing
  if (!userMayOrder() || !accountMayOrder()) return nothing
  const isOrdering = checkout.step !== 'ready' || checkout.refusedOrder !== undefined
  if (isSoldOut && !isOrdering) return nothing
  const view = currentPurchase ? checkoutView(currentPurchase) : busyView()
  return pageFooter(html`<div class="order_footer">${view}</div>`, { id: 'footer_comande' })
}

const checkoutView = (purchase: Purchase) => {
  switch (checkout.step) {
    // The first two steps must share a template. Otherwise, lit-html would replace the busy button with a new one that could be
    // tapped again.
    case 'ready':
      return selectionView(purchase, orderNotice(purchase, checkout.refusedOrder))
    case 'loadingPaymentModes':
      return selectionView(purchase, nothing)
    case 'noPaymentModes':
      return notice(checkout.reason, 'red')
    case 'choosing':
      return paymentModeView(checkout)
    case 'confirming':
      return confirmationView(purchase, checkout)
    case 'sending':
      return busyView()
    case 'placed':
      return html`<p class="sending">${icon('check-circle')} ${liveText(uiText('done'))}</p>`
  }
}

const busyView = () => html`<p class="sending"><span class="ring"></span> ${liveText(uiText('busy'))}</p>`

// ---- Adding the product to the cart, or starting the order ----

/** If the store has refused an order because the product is sold out, the notice about it appears without the controls. */
const selectionView = (purchase: Purchase, noticeAbove: unknown) =>
  html`${noticeAbove}${purchase.stock > 0 ? selectionControls(purchase) : nothing}`

const selectionControls = (purchase: Purchase) => html`
  ${optionAndQuantity(purchase)}
  <div class="pair" ?hidden=${mustSelectOption(purchase)}>
    ${buttonWithStatus(Lang_txt[txt.addToCart], () => addPurchaseToCart(purchase), { id: 'Btn_idSave2', kind: 'secondary' })}
    ${buttonWithStatus(Lang_txt[txt.sendOrder], loadPaymentModes, { id: 'Btn_idSave' })}
  </div>`

const addPurchaseToCart = async ({ id, option, quantity }: Purchase) => {
  if (addToCart({ product: id, quantity: String(quantity), option: option?.id ?? '' })) {
    redrawScreen()
    return outcomes.done
  }
  // The cart already contains the product with this option, so open the cart. The button stays busy until then.
  openScreenThatReturnsHere(storeScreens.cart, afterTapEffect)
  return waitUntilScreenCloses()
}

// ---- Choosing the payment mode ----

/** There is no outcome for the tapped button to display, because the next step replaces the button. */
const loadPaymentModes = async (): Promise<undefined> => {
  setCheckout({ step: 'loadingPaymentModes' })
  const account = await sendRequest(listPaymentModesRequest, () => ({}), {
    codes: [successCode, ...Object.values(noPaymentModesCodes)],
  })
  if (account.code !== successCode) {
    const isSuspended = account.code === noPaymentModesCodes.suspended
    const reason = isSuspended ? Lang_txt[txt.paymentMethodsDisabled] : Lang_txt[txt.noPaymentMethods]
    setCheckout({ step: 'noPaymentModes', reason })
    // When the user has read the reason, cancel the order by reloading the page.
    reloadScreen(2500)
    return
  }
  setCheckout({ step: 'choosing', modes: allowedPaymentModes(account), usedCredit: usedCreditPercentage(account) })
}

type AccountPayments = ResponseOf<typeof listPaymentModesRequest>

/** Returns the payment modes that both the store and the account allow. The store's settings call credit "Dette" (debt). */
const allowedPaymentModes = (account: AccountPayments) => {
  const store = readStoreConfig()
  // False if the credit is unlimited, or if the servers don't say how much is used.
  const isCreditUsedUp = Number(usedCreditPercentage(account)) > 100
  const isAllowed: Record<PaymentMode, boolean> = {
    Especes: store.acceptsCash && account.cash,
    Credit: store.acceptsCredit && account.credit !== undefined && !isCreditUsedUp,
    Visa: store.acceptsVisa && account.visa !== '',
    Paypal: store.acceptsPaypal && account.paypal !== '',
  }
  return paymentModes.filter(mode => isAllowed[mode])
}

/** Returns undefined if the account has no credit, or if its credit is unlimited. Some servers send a decimal comma. */
const usedCreditPercentage = ({ credit }: AccountPayments) =>
  credit?.limited ? credit.used.replace(',', '.') : undefined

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

/** Until the user has finished the step, `data-first` keeps advertisements from opening. */
const stepText = (content: unknown) => html`<p class="asked" data-first>${content}</p>`

const paymentLabels = (): Record<PaymentMode, { name: string; icon: IconName }> => ({
  Especes: { name: Lang_txt[txt.cash], icon: 'wallet' },
  Credit: { name: Lang_txt[txt.credit], icon: 'percent' },
  Visa: { name: Lang_txt[txt.visaCard], icon: 'card' },
  Paypal: { name: Lang_txt[txt.paypal], icon: 'globe' },
})

const choosePaymentMode = (choice: CheckoutAt<'choosing'>, mode: PaymentMode) => {
  const isUnavailable = mode === 'Visa' || mode === 'Paypal'
  if (isUnavailable) return setCheckout({ ...choice, unavailableMode: mode })
  setCheckout({ step: 'confirming', mode, usedCredit: mode === 'Credit' ? choice.usedCredit : undefined })
}

// ---- Confirming the order ----

const confirmationView = (purchase: Purchase, { mode, usedCredit }: CheckoutAt<'confirming'>) => {
  const { option, quantity } = purchase
  // Products without a price have no total.
  const total = totalPrice(purchase)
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
      ${button(Lang_txt[txt.confirmOrder], () => sendOrder(purchase, mode), { icon: 'check' })}
    </div>`
}

const usedCreditView = (percentage: string) => {
  const label = Lang_txt[txt.usedCredit]
  return html`<p class="credit">${label} <strong>${percentage}%</strong></p> ${progressBar(Number(percentage), 100, label)}`
}

// ---- Sending the order ----

/**
 * What the user sees next:
 *
 *   The order was placed                 "Done", and then the list of orders
 *   The store has refused it             this page, with the reason
 *   An earlier order has to be checked   the list of orders, with a notice to check it there
 *   It's unclear whether it was placed   the same
 *   It wasn't sent                       a message that nothing was changed
 *
 * In the last two cases, `sendRequest` opens the next screen, and `placeOrderOnce` never resolves. Until the user has seen
 * the notice on the list of orders, `storeGuards` opens this list in place of the store's other screens.
 */
const sendOrder = async (purchase: Purchase, mode: PaymentMode): Promise<void> => {
  // Store the selection, so that `loadProduct` can restore it if the order is refused.
  saveQuantityAndOption(purchase)
  setCheckout({ step: 'sending' })
  const { id, quantity, option = { id: '', label: '' } } = purchase
  const order = { id, quantity: String(quantity), unitPrice: unitPriceWithOption(purchase), mode, option }
  const result = await placeOrderOnce(order)
  if (result === 'placed') {
    setCheckout({ step: 'placed' })
    // Give the user time to see that the order was placed.
    return openOrders(1500)
  }
  if (result === 'refused') return showRefusal(purchase)
  // The user may have ordered another quantity this time, so ask them to check the earlier order.
  recordUnconfirmedChange(storeScreens.orders)
  openOrders()
}

const showRefusal = async (refusedOrder: Purchase) => {
  // The price, the stock or the options may have changed.
  await loadProduct()
  setCheckout({ step: 'ready', refusedOrder })
}

const openOrders = (delayMs?: number) => {
  // If the connection is lost before the list opens, the app later opens the screen that is stored here. This has to be the
  // list, because the product's page would look as if nothing had been ordered.
  session.contentScreen = storeScreens.orders
  openScreen(storeScreens.orders, { target: 'content', delayMs })
}

// ---- The notice if the store has refused the order, or no longer has the selected option ----

const noticeWords = {
  fr: {
    refused: 'La commande n’a pas été acceptée.',
    newPrice: 'Le prix a changé. Il est maintenant de',
    remaining: 'Quantité encore disponible\u00a0:',
    check: 'Vérifiez la quantité et le mode de paiement.',
    optionGone: 'L’option choisie n’est plus disponible.',
  },
  ar: {
    refused: 'لم يتم قبول الطلب.',
    newPrice: 'تغيّر السعر وأصبح',
    remaining: 'الكمية المتبقية:',
    check: 'تحقق من الكمية وطريقة الدفع.',
    optionGone: 'الخيار الذي اخترته لم يعد متاحا.',
  },
  en: {
    refused: 'The order wasn’t accepted.',
    newPrice: 'The price has changed. It is now',
    remaining: 'Still available:',
    check: 'Check the quantity and the payment method.',
    optionGone: 'The option you chose is no longer available.',
  },
}

/** Compares a refused order with the product as it is now, to say why the store may have refused it. */
const refusalNotice = (purchase: Purchase, refusedOrder: Purchase) => {
  const texts = localized(noticeWords)
  const { net, options, stock } = purchase
  const currentOption = options.find(({ id }) => id === refusedOrder.option?.id)
  const wasOptionRemoved = refusedOrder.option !== undefined && currentOption === undefined
  const currentPrice = unitPriceWithOption({ net, option: currentOption })
  // If the ordered option was removed, the prices can't be compared.
  const hasNewPrice = !wasOptionRemoved && currentPrice !== unitPriceWithOption(refusedOrder)
  const isStockTooLow = stock < refusedOrder.quantity
  const isReasonKnown = wasOptionRemoved || hasNewPrice || isStockTooLow
  // The non-breaking space keeps the amount and the currency on one line.
  const priceText = formatPrice(currentPrice).replace(' ', '\u00a0')
  const stockText = stock > 0 ? html`${texts.remaining} <bdi>${stock}</bdi>` : capitalize(Lang_txt[txt.outOfStock])
  return notice(
    [
      texts.refused,
      // This sentence disappears when the user selects another option.
      purchase.isOptionGone ? ` ${texts.optionGone}` : nothing,
      hasNewPrice ? html` ${texts.newPrice} <bdi>${priceText}</bdi>.` : nothing,
      isStockTooLow ? html` ${stockText}.` : nothing,
      isReasonKnown ? nothing : ` ${texts.check}`,
    ],
    'red',
  )
}

const orderNotice = (purchase: Purchase, refusedOrder?: Purchase) => {
  if (refusedOrder) return refusalNotice(purchase, refusedOrder)
  return purchase.isOptionGone ? notice(localized(noticeWords).optionGone, 'orange') : nothing
}

// ---- Cancelling the order ----

const cancelButton = (kind: 'secondary' | 'quiet') => button(Lang_txt_G[txtG.cancel], cancelCheckout, { kind })

const cancelCheckout = () => {
  // Otherwise, the page would begin at its top if the user has changed the quantity.
  keepScrollPositionOnReload()
  reloadScreen()
}

export const getCancelCheckoutAction = (): (() => void) | undefined => {
  const canCancel = checkout.step === 'choosing' || checkout.step === 'confirming'
  return canCancel ? cancelCheckout : undefined
}

// Exported under the names that the platform's documentation uses.
export {
  choosePaymentMode as function_Selcle_ModPayment,
  loadPaymentModes as function_InfoListModPayementCompteGeneral,
  sendOrder as function_STORSCommandProduits,
}
