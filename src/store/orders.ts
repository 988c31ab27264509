// The orders of the user and, depending on their rights, of colleagues.
import { html, nothing } from 'lit-html'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  badge,
  button,
  buttonWithStatus,
  card,
  emptyState,
  type IconName,
  icon,
  labelWithScreenReaderText,
  markNumbersAsLtr,
  type Tone,
} from '../core/ui'
import { outcomes, yesNo } from '../core/wire/codec'
import { cancelOrderRequest, listOrdersRequest, orderStates, type StoreOrder } from '../core/wire/store'
import { productThumbnail } from './openProduct'
import { defineStoreScreen, ordersScreenRights, storeScreens } from './storeScreen'

let orders: StoreOrder[] = []

const loadOrders = async (): Promise<void> => {
  const rights = encodeRights()
  const response = await sendRequest(listOrdersRequest, () => ({ rights }))
  orders = response.orders
}

/** Returns "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  if (persistent.permissions === 'admin') return 'admin'
  return ordersScreenRights.map(right => yesNo.write(hasAnyRight(right))).join()
}

// ---- The card of an order, with buttons to cancel it or to confirm its delivery ----

const words = {
  fr: {
    sent: 'Enregistrée',
    problem: 'Problème',
    inDelivery: 'En livraison',
    delivered: 'Livrée',
    waiting: 'En attente',
    confirmDelivery: 'Confirmer la livraison',
    cancel: 'Annuler la commande',
  },
  ar: {
    sent: 'تم الطلب',
    problem: 'مشكلة',
    inDelivery: 'قيد التوصيل',
    delivered: 'تم التسليم',
    waiting: 'في الانتظار',
    confirmDelivery: 'تأكيد الاستلام',
    cancel: 'إلغاء الطلب',
  },
  en: {
    sent: 'Placed',
    problem: 'Problem',
    inDelivery: 'Being delivered',
    delivered: 'Delivered',
    waiting: 'Waiting',
    confirmDelivery: 'Confirm the delivery',
    cancel: 'Cancel the order',
  },
}

interface StateBadge {
  label: keyof typeof words.fr
  icon: IconName
  tone: Tone
}

const stateBadges: Record<string, StateBadge> = {
  [orderStates.sent]: { label: 'sent', icon: 'receipt', tone: 'grey' },
  [orderStates.problem]: { label: 'problem', icon: 'alert', tone: 'red' },
  [orderStates.inDelivery]: { label: 'inDelivery', icon: 'truck', tone: 'olive' },
  [orderStates.delivered]: { label: 'delivered', icon: 'check', tone: 'green' },
}
const waitingBadge: StateBadge = { label: 'waiting', icon: 'clock', tone: 'olive' }

/** The order that shows its details, if any. */
let expandedId = ''

const isExpanded = ({ id }: StoreOrder): boolean => id === expandedId

const toggleOrderDetails = (id: string) => {
  expandedId = expandedId === id ? '' : id
  redrawScreen()
}

const openDeliveryScanner = (id: string) => {
  // The scanner reads this key, which lacks the prefix that `session` adds to all others.
  sessionStorage.setItem('PAGE_TempValue', `VENTACHATLIVRAISON<@@>${id}`)
  openScreen(storeScreens.deliveryScan, { target: 'window', delayMs: pressEffectMs })
}

const canCancel = ({ state, user }: StoreOrder) =>
  state === orderStates.sent && (user === persistent.userId || currentAccountIdAndRole().role === 'admin')

const cancelButton = ({ id, name }: StoreOrder) => {
  const cancelOrder = async () => {
    const { outcome } = await sendRequest(cancelOrderRequest, () => ({ id }))
    return outcome
  }
  return buttonWithStatus(labelWithScreenReaderText(localized(words).cancel, name), cancelOrder, {
    kind: 'secondary',
    icon: 'x',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })
}

const canConfirmDelivery = ({ state, canReceive }: StoreOrder) => state === orderStates.inDelivery && canReceive

const deliveryButton = ({ id, name }: StoreOrder) =>
  button(labelWithScreenReaderText(localized(words).confirmDelivery, name), () => openDeliveryScanner(id), {
    icon: 'scan',
  })

const paymentLabels = (): Record<string, string> => ({ Especes: Lang_txt[txt.cash], Credit: Lang_txt[txt.credit] })

const orderHead = ({ id, date, state }: StoreOrder, index: number) => {
  const { icon: iconName, label, tone } = stateBadges[state] ?? waitingBadge
  return html`
    <header class="order_head">
      <p><strong>N° : ${id}</strong> <small>${index + 1} · ${date}</small></p>
      ${badge(html`${icon(iconName, 16)} ${localized(words)[label]}`, tone)}
    </header>`
}

const orderSummary = (order: StoreOrder) => {
  const { id, photo, name, option, quantity, total, mode } = order
  const payment = paymentLabels()[mode]
  return html`
    <button type="button" class="order_body" aria-expanded=${isExpanded(order)} aria-controls="order_${id}" @click=${() => toggleOrderDetails(id)}>
      ${productThumbnail(photo)}
      <span class="order_words">
        <strong>${markNumbersAsLtr(name)} ${option ? badge(option) : nothing}</strong>
        <span>${Lang_txt[txt.quantity]} : ${quantity}</span>
        <span><b>${formatPriceOrDash(total)}</b> ${payment ? html`<bdi>(${payment})</bdi>` : nothing}</span>
      </span>
      ${icon(isExpanded(order) ? 'chevron-up' : 'chevron-down', 20)}
    </button>`
}

const orderDetails = ({ id, unitPrice, userName, state, stage, className }: StoreOrder) => html`
  <dl class="order_details" id="order_${id}">
    <dt>${Lang_txt[txt.catalogue]} :</dt><dd>${className}</dd>
    <dt>${Lang_txt[txt.price]} :</dt><dd>${formatPriceOrDash(unitPrice)}</dd>
    <dt>${Lang_txt[txt.user]} :</dt><dd>${userName}</dd>
    ${state === orderStates.delivered ? nothing : html`<dt>${Lang_txt[txt.orderStage]} :</dt><dd>${stage}</dd>`}
  </dl>`

const orderCard = (order: StoreOrder, index: number) => {
  const content = [
    html`${orderHead(order, index)}${orderSummary(order)}`,
    isExpanded(order) ? orderDetails(order) : nothing,
    canCancel(order) ? cancelButton(order) : nothing,
    canConfirmDelivery(order) ? deliveryButton(order) : nothing,
  ]
  return card(content, { class: 'order' })
}

// ---- The screen ----

export default defineStoreScreen({
  name: storeScreens.orders,
  title: () => Lang_txt[txt.sentOrders],
  slidesIn: false,
  rights: ordersScreenRights,
  // The user can still follow their orders after the account has lost access to the store.
  guards: [],
  load: loadOrders,
  onFirstRender: enablePullToRefresh,
  view: () => (orders.length ? cardList(orders, orderCard) : emptyState(Lang_txt[txt.noResults])),
})

// Exported under the names that the platform's documentation uses.
export {
  loadOrders as function_AutoLoding_STORS,
  openDeliveryScanner as function_GoToQR,
  toggleOrderDetails as function_klik,
}
