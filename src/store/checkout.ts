// The footer of a product's page, where the user adds the product to the cart or orders it. Each order is for one product: the
// cart can't be ordered as a whole.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight } from '../core/account/rights'
import { discountedPrice, formatAmount, formatPrice, formatPriceOrDash, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import {
  openScreen,
  pressEffectMs,
  reloadScreen,
  runWhenPressEffectEnds,
  waitUntilScreenCloses,
} from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  button,
  buttonWithStatus,
  type IconName,
  iconButton,
  iconForRequestState,
  notice,
  pageFooter,
  select,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { storeRights } from '../core/wire/rights'
import {
  listPaymentModesRequest,
  noPaymentModesCodes,
  type PaymentMode,
  type ProductOption,
  type ProductSummary,
  paymentModes,
  placeOrderRequest,
} from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { addToCart, removeFromCart } from './cart'
import { productFromScreenParams, saveQuantityAndOption } from './openProduct'
import { readStoreConfig, storeScreens } from './storeScreen'

type Product = ProductSummary & { options: ProductOption[] }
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

export const orderFooter = (product: Product) => {
  if (isZeroOrMissing(product.stock)) return nothing
  if (isGuest()) return guestFooter()
  if (!hasAnyRight(storeRights.buy) || !readStoreConfig().acceptsOrders) return nothing
  return pageFooter(html`<div class="order_footer">${checkoutView(product)}</div>`, { id: 'footer_comande' })
}

const checkoutView = (product: Product) => {
  const choice = optionAndQuantity(product)
  switch (checkout.step) {
    case 'selecting':
      return [choice, selectionButtons(product)]
    case 'noPaymentModes':
      return notice(checkout.reason, 'red')
    case 'choosing':
      return [choice, paymentModeButtons(checkout.payments)]
    case 'confirming':
      return [choice, confirmationButtons(product, checkout.mode, checkout.usedCredit)]
    case 'sending':
      return html`<p class="sending">${iconForRequestState(checkout.state)}</p>`
  }
}

// ---- Selecting an option and a quantity ----

const words = {
  fr: { option: 'Option', less: 'Moins', more: 'Plus' },
  ar: { option: 'الخيار', less: 'أقل', more: 'أكثر' },
  en: { option: 'Option', less: 'Less', more: 'More' },
}

const { option: initialOptionId, quantity: initialQuantity } = productFromScreenParams()
const selection = { optionId: initialOptionId, quantity: Number(initialQuantity) || 1 }

const changeSelection = (changes: Partial<typeof selection>) => {
  Object.assign(selection, changes)
  redrawScreen()
}

/** Undefined if the product has no options. */
const selectedOption = ({ options }: Product) => options.find(({ id }) => id === selection.optionId) ?? options[0]

type OptionPrice = Pick<ProductOption, 'plus' | 'minus'>

const surcharge = ({ plus, minus }: OptionPrice) => Number(plus) - Number(minus)

export const unitPrice = ({ price, discount }: Pick<Product, 'price' | 'discount'>, option?: OptionPrice): string =>
  formatAmount(Number(discountedPrice(price, discount)) + (option ? surcharge(option) : 0))

/** For example "XL (+ 5 DH)". */
export const optionLabel = (option: OptionPrice & Pick<ProductOption, 'label'>): string => {
  const amount = surcharge(option)
  if (!amount) return option.label
  return `${option.label} (${amount > 0 ? '+' : '-'} ${formatPrice(Math.abs(amount))})`
}

const optionSelect = (product: Product) =>
  select({
    id: 'selectOptionProduit',
    label: html`<span class="unseen">${localized(words).option}</span>`,
    value: selectedOption(product)?.id ?? '',
    options: product.options.map(option => ({ value: option.id, label: optionLabel(option) })),
    onChange: optionId => changeSelection({ optionId, quantity: 1 }),
  })

const optionAndQuantity = (product: Product) => {
  const { quantity } = selection
  const { less, more } = localized(words)
  const total = quantity * Number(unitPrice(product, selectedOption(product)))
  const decrease = () => changeSelection({ quantity: Math.max(1, quantity - 1) })
  const increase = () => {
    if (quantity < Number(product.stock)) changeSelection({ quantity: quantity + 1 })
  }
  return html`
    <div class="choice">
      ${product.options.length ? optionSelect(product) : nothing}
      <div class="quantity" role="group" aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', less, decrease)}
        <span><output>${quantity}</output> <strong class="sum">${formatPriceOrDash(formatAmount(total))}</strong></span>
        ${iconButton('plus', more, increase)}
      </div>
    </div>`
}

// ---- Adding the product to the cart, or starting the order ----

const selectionButtons = (product: Product) => html`
  <div class="pair">
    ${buttonWithStatus(Lang_txt[txt.addToCart], () => addSelectionToCart(product), {
      id: 'Btn_idSave2',
      kind: 'secondary',
      // The reloaded page keeps the selection.
      afterOutcome: { [outcomes.done]: reloadScreen },
    })}
    ${buttonWithStatus(Lang_txt[txt.sendOrder], loadPaymentModes, { id: 'Btn_idSave' })}
  </div>`

const addSelectionToCart = async (product: Product) => {
  const quantity = String(selection.quantity)
  const option = selectedOption(product)?.id ?? ''
  if (addToCart({ product: product.id, quantity, option })) {
    saveQuantityAndOption(quantity, option)
    return outcomes.done
  }
  // The cart already contains the product with this option.
  openScreen(storeScreens.cart, { delayMs: pressEffectMs })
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

const confirmationButtons = (product: Product, mode: PaymentMode, usedCredit?: string) => html`
  ${usedCredit ? html`<p class="credit">${Lang_txt[txt.usedCredit]} <strong>${usedCredit}%</strong></p>` : nothing}
  <div class="pair">
    ${button(Lang_txt_G[txtG.cancel], () => reloadScreen(), { kind: 'secondary' })}
    ${button(Lang_txt[txt.confirmOrder], () => sendOrder(product, mode), { icon: 'check' })}
  </div>`

const sendOrder = async (product: Product, mode: PaymentMode): Promise<void> => {
  const { id } = product
  const option = selectedOption(product)
  const order = {
    id,
    quantity: String(selection.quantity),
    unitPrice: unitPrice(product, option),
    mode,
    option: option ?? { id: '', label: '' },
  }
  setCheckout({ step: 'sending', state: 'busy' })
  // If the app loses the network, it then returns to the list of orders, where the user sees whether this one was placed.
  session.contentScreen = storeScreens.orders
  const { outcome } = await sendRequest(placeOrderRequest, () => order, {
    fallback: () => openScreen(storeScreens.orders),
  })
  setCheckout({ step: 'sending', state: outcome })
  if (outcome === outcomes.done) {
    removeFromCart({ product: id, option: order.option.id })
    openScreen(storeScreens.orders, { delayMs: 1500 })
  } else setTimeout(setCheckout, 500, { step: 'selecting' })
}

// Exported under the names that the platform's documentation uses.
export {
  choosePaymentMode as function_Selcle_ModPayment,
  loadPaymentModes as function_InfoListModPayementCompteGeneral,
  sendOrder as function_STORSCommandProduits,
}
