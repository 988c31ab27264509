// The steps of an order, from choosing the payment mode to placing it. Each order is for one product: the cart can't be
// ordered as a whole.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { outcomes, type ValuesOf } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import {
  listPaymentModesRequest,
  noPaymentModesCodes,
  type PaymentMode,
  type ProductOption,
  paymentModes,
  placeOrderRequest,
} from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { removeFromCart } from './cart'
import { unitPriceWithOption } from './prices'
import { saveQuantityAndOption } from './screenParams'
import { storeScreens } from './screens'
import { forgetSentOrder, storeEarlierOrdersOfCartProduct } from './sentOrder'
import { readStoreConfig } from './storeScreen'

/** The product that the user is about to order, with the selected option and quantity. */
export interface Purchase {
  /** The product's id. */
  id: string
  /** The price after the discount, without the option's surcharge. */
  net: string
  stock: number
  options: ProductOption[]
  /** Undefined if the product has no options, or if the option that the user selected is no longer available. */
  option: ProductOption | undefined
  quantity: number
}

/** The current step of the order, with the values that its view shows. */
export type Checkout =
  /** The user can change the order. `refusedOrder` is the user's last order, if the store has refused it. */
  | { step: 'ready'; refusedOrder?: Purchase }
  | { step: 'loadingPaymentModes' }
  | { step: 'noPaymentModes'; reason: string }
  /** The user chooses a payment mode. `unavailableMode` is a mode that the user has tapped, but that can't be used yet. */
  | { step: 'choosing'; modes: PaymentMode[]; usedCredit: string; unavailableMode?: PaymentMode }
  /**
   * The user confirms the order. `usedCredit` is how much of a limited credit is used, in percent, or '' if the order isn't
   * paid by limited credit.
   */
  | { step: 'confirming'; mode: PaymentMode; usedCredit: string }
  | { step: 'sending' }
  | { step: 'placed' }
export type CheckoutAt<Step extends Checkout['step']> = Extract<Checkout, { step: Step }>

export let checkout: Checkout = { step: 'ready' }

const setCheckout = (next: Checkout) => {
  checkout = next
  redrawScreen()
}

// ---- Payment modes ----

/** How the account can pay, according to the servers. */
type AccountPayments = Omit<ResponseOf<typeof listPaymentModesRequest>, 'code'>

/**
 * Returns how much of the account's credit is used, in percent. Returns '' if the account has no credit, or if its
 * credit is unlimited.
 */
const usedCreditPercentage = ({ credit }: AccountPayments) => {
  if (!credit) return ''
  const isLimited = credit.limited !== 'n'
  return isLimited ? credit.used : ''
}

/** Whether the account can pay by credit. Unlimited credit always counts as unused. */
const canUseCredit = (account: AccountPayments) => {
  const hasCredit = account.credit !== undefined
  return hasCredit && Number(usedCreditPercentage(account)) <= 100
}

/** Returns the payment modes that both the store and the account allow. The store's setting for credit is called "Dette" (debt). */
const allowedPaymentModes = (account: AccountPayments) => {
  const store = readStoreConfig()
  const isAllowed: Record<PaymentMode, boolean> = {
    Especes: store.ModePaiement_livrasionCash === 'y' && account.cash,
    Credit: store.ModePaiement_Dette === 'y' && canUseCredit(account),
    Visa: store.ModePaiement_Visa === 'y' && account.visa !== '',
    Paypal: store.ModePaiement_Paypal === 'y' && account.paypal !== '',
  }
  return paymentModes.filter(mode => isAllowed[mode])
}

/** How long the page explains why there are no payment modes, before it reloads. */
const reasonDurationMs = 2500

/** Asks the servers how the account can pay. For an account that can't pay, they return one of `noPaymentModesCodes`. */
const fetchAccountPayments = () =>
  sendRequest(listPaymentModesRequest, () => ({}), {
    codes: [successCode, ...Object.values(noPaymentModesCodes)],
  })

/**
 * Loads the account's payment modes, and lets the user choose one. If the account can't pay, says why, and then cancels the
 * order by reloading the page.
 */
export const loadPaymentModes = async (): Promise<void> => {
  setCheckout({ step: 'loadingPaymentModes' })
  const { code, ...account } = await fetchAccountPayments()
  if (code !== successCode) {
    const isSuspended = code === noPaymentModesCodes.suspended
    const reason = isSuspended ? Lang_txt[txt.paymentMethodsDisabled] : Lang_txt[txt.noPaymentMethods]
    setCheckout({ step: 'noPaymentModes', reason })
    return reloadScreen(reasonDurationMs)
  }
  setCheckout({ step: 'choosing', modes: allowedPaymentModes(account), usedCredit: usedCreditPercentage(account) })
}

/** Selects a payment mode, and asks the user to confirm the order. For cards and PayPal, says that they can't be used yet. */
export const choosePaymentMode = (choice: CheckoutAt<'choosing'>, mode: PaymentMode) => {
  const isUnavailable = mode === 'Visa' || mode === 'Paypal'
  if (isUnavailable) return setCheckout({ ...choice, unavailableMode: mode })
  setCheckout({ step: 'confirming', mode, usedCredit: mode === 'Credit' ? choice.usedCredit : '' })
}

// ---- Placing the order ----

/** Opens the list of orders after a short delay, so that the user sees that the order was placed. */
const openOrders = () => {
  // If the connection is lost before the list opens, the app later opens the screen that is stored here. This has to be the
  // list, because the product's page would look as if nothing had been ordered.
  session.contentScreen = storeScreens.orders
  openScreen(storeScreens.orders, { target: 'content', delayMs: 1500 })
}

type Order = ValuesOf<(typeof placeOrderRequest)['requestFields']>

/** Sends an order to the store, and returns the outcome. */
const sendToStore = async (order: Order) => {
  // If the product is in the cart, store its earlier orders, so that the app can tell later whether this order was placed.
  const storingEarlierOrders = storeEarlierOrdersOfCartProduct(order.id, order.option)
  // This can take several seconds. If the user leaves the screen meanwhile, the order isn't sent, and the next screen says so.
  const waitAndGetOrder = () => storingEarlierOrders.then(() => order)
  const { outcome } = await sendRequest(placeOrderRequest, waitAndGetOrder, { screenToCheck: storeScreens.orders })
  // After a clear response, the earlier orders are no longer needed. Without one, `sendRequest` never resolves, and the list of
  // orders opens if the order may have been placed.
  forgetSentOrder()
  return outcome
}

/** Orders a product. If the store accepts the order, removes the product from the cart. Returns the outcome. */
const placeOrder = async (purchase: Purchase, mode: PaymentMode) => {
  const { id, quantity } = purchase
  const option = { id: purchase.option?.id ?? '', label: purchase.option?.label ?? '' }
  const unitPrice = unitPriceWithOption(purchase)
  const outcome = await sendToStore({ id, quantity: String(quantity), unitPrice, mode, option })
  if (outcome === outcomes.done) removeFromCart({ product: id, option: option.id })
  return outcome
}

/** Orders a product, and then opens the list of orders. If the store refuses the order, loads the product again. */
export const sendOrder = async (
  purchase: Purchase,
  mode: PaymentMode,
  reloadProduct: () => Promise<unknown>,
): Promise<void> => {
  // Store the selection, so that `reloadProduct` can restore it.
  saveQuantityAndOption(purchase)
  setCheckout({ step: 'sending' })
  const outcome = await placeOrder(purchase, mode)
  if (outcome === outcomes.done) {
    setCheckout({ step: 'placed' })
    openOrders()
  } else {
    // The price, the stock or the options may have changed.
    await reloadProduct()
    setCheckout({ step: 'ready', refusedOrder: purchase })
  }
}

// Exported under the names that the platform's documentation uses.
export {
  choosePaymentMode as function_Selcle_ModPayment,
  loadPaymentModes as function_InfoListModPayementCompteGeneral,
  sendOrder as function_STORSCommandProduits,
}
