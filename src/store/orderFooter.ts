// The footer of a product's page, where the user orders the product. The footer has a view for each step of the checkout.
import { html, nothing, type TemplateResult } from 'lit-html'
import { openScreenThatReturnsHere } from '../core/back'
import { formatPrice, formatPriceOrDash } from '../core/formats/amounts'
import { capitalize } from '../core/formats/capitalize'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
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
  iconButton,
  liveText,
  notice,
  pageFooter,
  progressBar,
  select,
  uiText,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { PaymentMode } from '../core/wire/store'
import { addToCart } from './cart'
import {
  type Checkout,
  type CheckoutAt,
  checkout,
  choosePaymentMode,
  loadPaymentModes,
  type Purchase,
  sendOrder,
} from './checkout'
import { optionLabel, unitPriceWithOption } from './prices'
import { productFromScreenParams, saveQuantityAndOption } from './screenParams'
import { afterTapEffect, storeScreens } from './screens'

const words = {
  fr: {
    option: 'Option',
    less: 'Moins',
    more: 'Plus',
    refused: 'La commande n’a pas été acceptée.',
    newPrice: 'Le prix a changé. Il est maintenant de',
    remaining: 'Quantité encore disponible\u00a0:',
    check: 'Vérifiez la quantité et le mode de paiement.',
    optionGone: 'L’option choisie n’est plus disponible.',
  },
  ar: {
    option: 'الخيار',
    less: 'أقل',
    more: 'أكثر',
    refused: 'لم يتم قبول الطلب.',
    newPrice: 'تغيّر السعر وأصبح',
    remaining: 'الكمية المتبقية:',
    check: 'تحقق من الكمية وطريقة الدفع.',
    optionGone: 'الخيار الذي اخترته لم يعد متاحا.',
  },
  en: {
    option: 'Option',
    less: 'Less',
    more: 'More',
    refused: 'The order wasn’t accepted.',
    newPrice: 'The price has changed. It is now',
    remaining: 'Still available:',
    check: 'Check the quantity and the payment method.',
    optionGone: 'The option you chose is no longer available.',
  },
}

const paymentLabels = (): Record<PaymentMode, { name: string; icon: IconName }> => ({
  Especes: { name: Lang_txt[txt.cash], icon: 'wallet' },
  Credit: { name: Lang_txt[txt.credit], icon: 'percent' },
  Visa: { name: Lang_txt[txt.visaCard], icon: 'card' },
  Paypal: { name: Lang_txt[txt.paypal], icon: 'globe' },
})

const totalPrice = (purchase: Purchase) => purchase.quantity * Number(unitPriceWithOption(purchase))

// ---- Selecting the option and the quantity ----

/**
 * Whether the option that the user selected, such as a size, is no longer available. In that case, `option` is undefined,
 * although the id of the selected option is still stored.
 */
const isSelectionUnavailable = ({ option }: Purchase) => {
  const hasSelected = productFromScreenParams().option !== ''
  return hasSelected && option === undefined
}

/** Whether the user has to select another option before ordering, because the selected one is no longer available. */
const mustSelectOption = (purchase: Purchase) => isSelectionUnavailable(purchase) && purchase.options.length > 0

/** Changes the option or the quantity. Both are stored, so that the page shows them again when it's reloaded. */
const changePurchase = (purchase: Purchase, changes: Partial<Purchase>) => {
  Object.assign(purchase, changes)
  saveQuantityAndOption(purchase)
  redrawScreen()
}

/** Selects another option, and resets the quantity to 1. Keeps the quantity if the previous option is no longer available. */
const selectOption = (purchase: Purchase, id: string) => {
  const newOption = purchase.options.find(option => option.id === id)
  const quantity = purchase.option ? 1 : purchase.quantity
  changePurchase(purchase, { option: newOption, quantity })
}

/** Returns the list of the product's options, such as sizes. */
const optionSelect = (purchase: Purchase) => {
  const { options, option } = purchase
  if (!options.length) return nothing
  const screenReaderLabel = html`<span class="unseen">${localized(words).option}</span>`
  return select({
    id: 'selectOptionProduit',
    label: screenReaderLabel,
    value: option?.id ?? '',
    placeholder: option ? undefined : Lang_txt_G[txtG.select],
    options: options.map(item => ({ value: item.id, label: optionLabel(item) })),
    onChange: id => selectOption(purchase, id),
  })
}

/**
 * Returns the controls for the option and the quantity, with the total price. The quantity is hidden while the user has
 * to replace an option that is no longer available.
 */
const optionAndQuantity = (purchase: Purchase) => {
  const { stock, quantity } = purchase
  const texts = localized(words)
  const decrease = () => {
    if (quantity > 1) changePurchase(purchase, { quantity: quantity - 1 })
  }
  const increase = () => {
    if (quantity < stock) changePurchase(purchase, { quantity: quantity + 1 })
  }
  return html`
    <div class="choice">
      ${optionSelect(purchase)}
      <div class="quantity" role="group" ?hidden=${mustSelectOption(purchase)} aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', texts.less, decrease)}
        <span><output>${quantity}</output> <strong class="sum">${formatPriceOrDash(totalPrice(purchase))}</strong></span>
        ${iconButton('plus', texts.more, increase)}
      </div>
    </div>`
}

// ---- Ordering ----

/** Opens the cart. Returns a promise that never resolves, so that the tapped button stays busy until the cart opens. */
const openCart = () => {
  openScreenThatReturnsHere(storeScreens.cart, afterTapEffect)
  return waitUntilScreenCloses()
}

/** Adds the product to the cart, and returns the outcome for the button to display. */
const addPurchaseToCart = async ({ id, option, quantity }: Purchase) => {
  const isAdded = addToCart({ product: id, quantity: String(quantity), option: option?.id ?? '' })
  // The cart already contains the product with this option, so open the cart. This screen then closes without an outcome.
  if (!isAdded) return openCart()
  redrawScreen()
  return outcomes.done
}

/** Starts the order by letting the user choose a payment mode. */
const startCheckout = async () => {
  await loadPaymentModes()
  // There is no outcome to display, because the next step has replaced the button.
  return undefined
}

/** Displays the product's option and quantity, with buttons to add the product to the cart or to order it. */
const orderButtons = (purchase: Purchase) => html`
  ${optionAndQuantity(purchase)}
  <div class="pair" ?hidden=${mustSelectOption(purchase)}>
    ${buttonWithStatus(Lang_txt[txt.addToCart], () => addPurchaseToCart(purchase), { id: 'Btn_idSave2', kind: 'secondary' })}
    ${buttonWithStatus(Lang_txt[txt.sendOrder], startCheckout, { id: 'Btn_idSave' })}
  </div>`

/** Compares a refused order with the product as it is now, to find out why the store may have refused it. */
const findRefusalReasons = (refusedOrder: Purchase, currentProduct: Pick<Purchase, 'net' | 'options' | 'stock'>) => {
  const { net, options, stock } = currentProduct
  const orderedOption = refusedOrder.option
  const currentOption = options.find(({ id }) => id === orderedOption?.id)
  const wasOptionRemoved = orderedOption !== undefined && currentOption === undefined
  const currentPrice = unitPriceWithOption({ net, option: currentOption })
  // If the ordered option was removed, the prices can't be compared.
  const hasNewPrice = !wasOptionRemoved && currentPrice !== unitPriceWithOption(refusedOrder)
  return {
    wasOptionRemoved,
    newPrice: hasNewPrice ? currentPrice : undefined,
    isStockTooLow: stock < refusedOrder.quantity,
  }
}

/** Adds a space before a sentence, to separate it from the previous one. */
const nextSentence = (sentence: unknown) => [' ', sentence]

/** Returns a sentence with the product's new price. */
const newPriceText = (price: string) => {
  // The non-breaking space keeps the amount and the currency on one line.
  const formattedPrice = formatPrice(price).replace(' ', '\u00a0')
  return html`${localized(words).newPrice} <bdi>${formattedPrice}</bdi>.`
}

/** Returns a sentence that says how much of the product is left in stock. */
const remainingStockText = (stock: number) => {
  const text =
    stock > 0 ? html`${localized(words).remaining} <bdi>${stock}</bdi>` : capitalize(Lang_txt[txt.outOfStock])
  return html`${text}.`
}

/** Returns a notice that says why the store refused the order. */
const refusalNotice = (refusedOrder: Purchase, currentPurchase: Purchase) => {
  const texts = localized(words)
  const { wasOptionRemoved, newPrice, isStockTooLow } = findRefusalReasons(refusedOrder, currentPurchase)
  const isReasonKnown = wasOptionRemoved || newPrice !== undefined || isStockTooLow
  return notice(
    [
      texts.refused,
      // This sentence disappears when the user selects another option.
      isSelectionUnavailable(currentPurchase) ? nextSentence(texts.optionGone) : nothing,
      newPrice ? nextSentence(newPriceText(newPrice)) : nothing,
      isStockTooLow ? nextSentence(remainingStockText(currentPurchase.stock)) : nothing,
      // If the reason is unknown, ask the user to check the order.
      isReasonKnown ? nothing : nextSentence(texts.check),
    ],
    'red',
  )
}

/** Returns the notice above the order buttons: why the last order was refused, or that the selected option is unavailable. */
const orderNotice = (refusedOrder: Purchase | undefined, purchase: Purchase) => {
  if (refusedOrder) return refusalNotice(refusedOrder, purchase)
  return isSelectionUnavailable(purchase) ? notice(localized(words).optionGone, 'orange') : nothing
}

// ---- The steps of the checkout ----

/** Cancels the order by reloading the product's page. */
const cancelCheckout = () => {
  // Make the shell restore the scroll position. Otherwise, it wouldn't do so if the user has changed the quantity.
  mainWindow().isReturning = true
  reloadScreen()
}

/** Returns the function that cancels the checkout when the user goes back, or undefined if there is nothing to cancel. */
export const getCancelCheckoutAction = (): (() => void) | undefined => {
  const canCancel = checkout.step === 'choosing' || checkout.step === 'confirming'
  return canCancel ? cancelCheckout : undefined
}

const cancelButton = (kind: 'secondary' | 'quiet') => button(Lang_txt_G[txtG.cancel], cancelCheckout, { kind })

/** Returns the text of a step. Until the user has finished the step, `data-first` keeps advertisements from opening. */
const stepText = (content: unknown) => html`<p class="asked" data-first>${content}</p>`

/**
 * Returns the view where the user chooses a payment mode. If the user has tapped a mode that can't be used yet, a
 * notice says so.
 */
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

/** Returns a text and a bar that show how much of the account's credit is used. */
const usedCreditView = (percentage: string) => {
  const label = Lang_txt[txt.usedCredit]
  return html`<p class="credit">${label} <strong>${percentage}%</strong></p> ${progressBar(Number(percentage), 100, label)}`
}

/** Loads the product again. Called when the store refuses an order, because the price or the stock may have changed. */
type Reload = () => Promise<unknown>

/** Returns the view where the user checks the order and its payment mode, and then cancels or sends the order. */
const confirmationView = (state: CheckoutAt<'confirming'>, purchase: Purchase, reloadProduct: Reload) => {
  // `usedCredit` is the used percentage of the account's credit, or '' for unlimited credit and other payment modes.
  const { mode, usedCredit } = state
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
      ${button(Lang_txt[txt.confirmOrder], () => sendOrder(purchase, mode, reloadProduct), { icon: 'check' })}
    </div>`
}

/** Returns a spinner and a short text, which screen readers announce. */
const busyView = () => html`<p class="sending"><span class="ring"></span> ${liveText(uiText('busy'))}</p>`

type Content = TemplateResult | typeof nothing

/**
 * Returns a notice, if there is one, and the order buttons. The buttons always come second, even without a notice, so that
 * lit-html doesn't replace a busy button with a new one that the user could tap again.
 */
const noticeAndButtons = (noticeView: Content, buttons: Content) => [noticeView, buttons]

/** Returns the order buttons, unless the product is sold out. If the last order was refused, a notice above them says why. */
const readyView = ({ refusedOrder }: CheckoutAt<'ready'>, purchase: Purchase) =>
  noticeAndButtons(orderNotice(refusedOrder, purchase), purchase.stock > 0 ? orderButtons(purchase) : nothing)

/** Returns the order buttons while the payment modes are loading. The tapped button shows that it's busy. */
const loadingPaymentModesView = (purchase: Purchase) => noticeAndButtons(nothing, orderButtons(purchase))

/** Returns the content of the footer for the current step of the checkout. */
const checkoutView = (state: Checkout, purchase: Purchase, reloadProduct: Reload): TemplateResult | unknown[] => {
  switch (state.step) {
    case 'ready':
      return readyView(state, purchase)
    case 'loadingPaymentModes':
      return loadingPaymentModesView(purchase)
    case 'noPaymentModes':
      return notice(state.reason, 'red')
    case 'choosing':
      return paymentModeView(state)
    case 'confirming':
      return confirmationView(state, purchase, reloadProduct)
    case 'sending':
      return busyView()
    case 'placed':
      return html`<p class="sending">${icon('check-circle')} ${liveText(uiText('done'))}</p>`
  }
}

interface OrderFooter {
  /** The product, with the option and the quantity that the user has selected. */
  purchase: Purchase
  isProductLoaded: boolean
  reloadProduct: Reload
}

/**
 * Returns the footer of a product's page, where the user orders the product. Sold-out products have no footer, unless an
 * order is still in progress or was refused.
 */
export const orderFooter = ({
  purchase,
  isProductLoaded,
  reloadProduct,
}: OrderFooter): TemplateResult | typeof nothing => {
  const hasOrderToShow = checkout.step !== 'ready' || checkout.refusedOrder !== undefined
  const isSoldOut = isProductLoaded && purchase.stock <= 0
  if (isSoldOut && !hasOrderToShow) return nothing
  const view = isProductLoaded ? checkoutView(checkout, purchase, reloadProduct) : busyView()
  return pageFooter(html`<div class="order_footer">${view}</div>`, { id: 'footer_comande' })
}
