// The steps of an order, from choosing the payment mode to placing it. Each order is for one product: the cart can't be
// ordered as a whole.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { outcomes } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { listPaymentModesRequest, noPaymentModesCodes, type PaymentMode, paymentModes } from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { loadProduct, type Purchase, purchase } from './currentProduct'
import { unitPriceWithOption } from './prices'
import { saveQuantityAndOption } from './screenParams'
import { storeScreens } from './screens'
import { placeOrder } from './sentOrder'
import { readStoreConfig } from './storeAccess'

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
export type CheckoutAt<Step extends Checkout['step']> = Extract<Checkout, { step: Step }>

export let checkout: Checkout = { step: 'ready' }

const setCheckout = (next: Checkout) => {
  checkout = next
  redrawScreen()
}

type AccountPayments = ResponseOf<typeof listPaymentModesRequest>

/** Returns undefined if the account has no credit, or if its credit is unlimited. */
const usedCreditPercentage = ({ credit }: AccountPayments) => (credit?.limited === 'n' ? undefined : credit?.used)

/** Returns the payment modes that both the store and the account allow. The store's settings call credit "Dette" (debt). */
const allowedPaymentModes = (account: AccountPayments) => {
  const store = readStoreConfig()
  // Unlimited credit always counts as unused.
  const canUseCredit = account.credit !== undefined && Number(usedCreditPercentage(account) ?? 0) <= 100
  const isAllowed: Record<PaymentMode, boolean> = {
    Especes: store.acceptsCash === 'y' && account.cash,
    Credit: store.acceptsCredit === 'y' && canUseCredit,
    Visa: store.acceptsVisa === 'y' && account.visa !== '',
    Paypal: store.acceptsPaypal === 'y' && account.paypal !== '',
  }
  return paymentModes.filter(mode => isAllowed[mode])
}

export const loadPaymentModes = async (): Promise<void> => {
  setCheckout({ step: 'loadingPaymentModes' })
  const account = await sendRequest(listPaymentModesRequest, () => ({}), {
    codes: [successCode, ...Object.values(noPaymentModesCodes)],
  })
  if (account.code !== successCode) {
    const isSuspended = account.code === noPaymentModesCodes.suspended
    const reason = isSuspended ? Lang_txt[txt.paymentMethodsDisabled] : Lang_txt[txt.noPaymentMethods]
    setCheckout({ step: 'noPaymentModes', reason })
    // When the user has read the reason, cancel the order by reloading the page.
    return reloadScreen(2500)
  }
  setCheckout({ step: 'choosing', modes: allowedPaymentModes(account), usedCredit: usedCreditPercentage(account) })
}

export const choosePaymentMode = (choice: CheckoutAt<'choosing'>, mode: PaymentMode) => {
  const isUnavailable = mode === 'Visa' || mode === 'Paypal'
  if (isUnavailable) return setCheckout({ ...choice, unavailableMode: mode })
  setCheckout({ step: 'confirming', mode, usedCredit: mode === 'Credit' ? choice.usedCredit : undefined })
}

const openOrders = () => {
  // If the connection is lost before the list opens, the app later opens the screen that is stored here. This has to be the
  // list, because the product's page would look as if nothing had been ordered.
  session.contentScreen = storeScreens.orders
  // Until then, the user sees that the order was placed.
  openScreen(storeScreens.orders, { target: 'content', delayMs: 1500 })
}

export const sendOrder = async (mode: PaymentMode): Promise<void> => {
  // Store the selection, so that `loadProduct` can restore it.
  saveQuantityAndOption(purchase)
  setCheckout({ step: 'sending' })
  const outcome = await placeOrder({
    id: purchase.id,
    quantity: String(purchase.quantity),
    unitPrice: unitPriceWithOption(purchase),
    mode,
    option: { id: purchase.option?.id ?? '', label: purchase.option?.label ?? '' },
  })
  if (outcome === outcomes.done) {
    setCheckout({ step: 'placed' })
    return openOrders()
  }
  const refusedOrder = purchase
  // If the user leaves while the product is loading, the next screen says that the order wasn't placed.
  persistent.flashMessage = 'notDone'
  // The price, the stock or the options may have changed. This replaces `purchase`.
  await loadProduct()
  persistent.flashMessage = ''
  setCheckout({ step: 'ready', refusedOrder })
}

// Exported under the names that the platform's documentation uses.
export {
  choosePaymentMode as function_Selcle_ModPayment,
  loadPaymentModes as function_InfoListModPayementCompteGeneral,
  sendOrder as function_STORSCommandProduits,
}
