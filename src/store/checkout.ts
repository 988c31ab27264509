// The steps of an order, from choosing the payment mode to placing it. Each order is for one product: the cart can't be
// ordered as a whole.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { session } from '../core/storage/stores'
import { outcomes } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import {
  Mirvale_list_Stors_InfoListModPayementCompteGeneral,
  Mirvale_list_Stors_Produit_commandProduit,
  noPaymentModesCodes,
  type PaymentMode,
  type ProductOption,
  paymentModes,
} from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { removeFromCart } from './cart'
import { unitPrice } from './prices'
import { saveSelection } from './screenParams'
import { storeScreens } from './screens'
import { clearSentOrder, recordSentOrder } from './sentOrder'
import { readStoreConfig } from './storeScreen'

/** The product that the user is about to order, with the selected option and quantity. */
export interface Purchase {
  /** The product's id. */
  id: string
  /** The price after the discount, without the option's surcharge. */
  net: string
  stock: number
  options: ProductOption[]
  option: ProductOption | undefined
  quantity: number
}

/** The current step of the order, with the values that its view shows. */
export type Checkout =
  /** The user can change the order. `refusedOrder` is the last one, if the store refused it. */
  | { step: 'ready'; refusedOrder?: Purchase }
  | { step: 'loadingModes' }
  | { step: 'noModes'; reason: string }
  /** The user chooses a payment mode. `unavailableMode` is one that was tapped, but can't be used yet. */
  | { step: 'choosing'; modes: PaymentMode[]; usedCredit: string; unavailableMode?: PaymentMode }
  /** The user confirms the order. `usedCredit` is a percentage, or '' if the order isn't paid with limited credit. */
  | { step: 'confirming'; mode: PaymentMode; usedCredit: string }
  | { step: 'sending' }
  | { step: 'placed' }
export type CheckoutAt<Step extends Checkout['step']> = Extract<Checkout, { step: Step }>

export let checkout: Checkout = { step: 'ready' }

const setCheckout = (next: Checkout) => {
  checkout = next
  draw()
}

// ---- Payment modes ----

/** How the account can pay, according to the servers. */
type AccountPayments = Omit<ResponseOf<typeof Mirvale_list_Stors_InfoListModPayementCompteGeneral>, 'code'>

/** Returns the used part of the account's credit in percent, or '' if the account has no credit, or credit without a limit. */
const usedCreditPercentage = ({ credit }: AccountPayments) => (credit && credit.limited !== 'n' ? credit.used : '')

/** Whether the account has credit and hasn't exceeded its limit. Credit without a limit counts as 0 % used. */
const canUseCredit = (account: AccountPayments) =>
  account.credit !== undefined && Number(usedCreditPercentage(account)) <= 100

/** Returns the payment modes that both the store and the account allow. */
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

/** How long the user can read why there are no payment modes, before the page reloads. */
const reasonDurationMs = 2500

/** Loads the payment modes, and lets the user choose one. If there are none, says why and reloads the page. */
export const function_InfoListModPayementCompteGeneral = async () => {
  setCheckout({ step: 'loadingModes' })
  const { suspended, none } = noPaymentModesCodes
  const { code, ...account } = await ask(Mirvale_list_Stors_InfoListModPayementCompteGeneral, () => ({}), {
    codes: [successCode, suspended, none],
  })
  if (code !== successCode) {
    const reason = code === suspended ? Lang_txt[txt.paymentMethodsDisabled] : Lang_txt[txt.noPaymentMethods]
    setCheckout({ step: 'noModes', reason })
    return reloadScreen(reasonDurationMs)
  }
  setCheckout({ step: 'choosing', modes: allowedPaymentModes(account), usedCredit: usedCreditPercentage(account) })
}

/** Selects a payment mode, and asks the user to confirm the order. Cards and PayPal are offered, but can't be used yet. */
export const function_Selcle_ModPayment = (choice: CheckoutAt<'choosing'>, mode: PaymentMode) => {
  if (mode === 'Visa' || mode === 'Paypal') return setCheckout({ ...choice, unavailableMode: mode })
  setCheckout({ step: 'confirming', mode, usedCredit: mode === 'Credit' ? choice.usedCredit : '' })
}

// ---- Placing the order ----

/** Opens the list of orders, after the user has seen that the order was placed. */
const openOrders = () => {
  // If the connection is lost before the list opens, the app later opens the screen that is stored here. Without this, that
  // would be the product's page, which looks as if nothing had been ordered.
  session.contentScreen = storeScreens.orders
  openScreen(storeScreens.orders, { target: 'content', delayMs: 1500 })
}

/**
 * Sends an order to the store, and returns its outcome. If the order was placed, removes the product from the cart. If there is
 * no response, never resolves, because the list of orders opens.
 */
const placeOrder = async (purchase: Purchase, mode: PaymentMode) => {
  const { id, quantity } = purchase
  const option = { id: purchase.option?.id ?? '', label: purchase.option?.label ?? '' }
  // If the order gets no response, this record helps to find out later whether it was placed. It's made only once, but
  // `getValues` is called for each attempt.
  const recording = recordSentOrder(id, option)
  const getValues = async () => {
    await recording
    return { id, quantity: String(quantity), unitPrice: unitPrice(purchase), mode, option }
  }
  const { outcome } = await ask(Mirvale_list_Stors_Produit_commandProduit, getValues, {
    screenToCheck: storeScreens.orders,
  })
  clearSentOrder()
  if (outcome === outcomes.done) removeFromCart({ product: id, option: option.id })
  return outcome
}

/** Orders a product. If the store refuses the order, the product is loaded again, so that its page shows what has changed. */
export const function_STORSCommandProduits = async (
  purchase: Purchase,
  mode: PaymentMode,
  reloadProduct: () => Promise<unknown>,
) => {
  // Also stores an option that was preselected. Otherwise, the page could select another one if the order is refused.
  saveSelection(purchase)
  setCheckout({ step: 'sending' })
  const outcome = await placeOrder(purchase, mode)
  if (outcome !== outcomes.done) {
    await reloadProduct()
    return setCheckout({ step: 'ready', refusedOrder: purchase })
  }
  setCheckout({ step: 'placed' })
  openOrders()
}
