// What the account has ordered, and how far each order has come.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccess } from '../core/account'
import { amountOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, reopen } from '../core/navigation'
import { reportNotDone } from '../core/reportNotDone'
import { ask } from '../core/request/ask'
import { renewOnResume } from '../core/request/fresh'
import { draw } from '../core/screen'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  badge,
  button,
  card,
  type IconName,
  icon,
  labelWithContext,
  outcomeButton,
  scrollToOpened,
  type Tone,
  withNumbersInOrder,
} from '../core/ui'
import { Mirvale_list_Stors_Produit_ListcommandProduitDELL, type StoreOrder } from '../core/wire/store'
import { handOverOrderId } from './delivery'
import { fetchOrders, ordersScreenRights } from './sentOrder'
import { ordersScreenName as name, nothingYet, storeScreen, thumbnail } from './storeScreen'

const words = {
  fr: {
    open: 'Envoyée',
    problem: 'Problème',
    delivery: 'En livraison',
    done: 'Livrée',
    waiting: 'En attente',
    receive: 'Confirmer la livraison',
    cancel: 'Annuler la commande',
  },
  ar: {
    open: 'مُرسل',
    problem: 'مشكلة',
    delivery: 'قيد التوصيل',
    done: 'تم التسليم',
    waiting: 'في الانتظار',
    receive: 'تأكيد الاستلام',
    cancel: 'إلغاء الطلب',
  },
  en: {
    open: 'Sent',
    problem: 'Problem',
    delivery: 'Being delivered',
    done: 'Delivered',
    waiting: 'Waiting',
    receive: 'Confirm the delivery',
    cancel: 'Cancel the order',
  },
}

interface State {
  word: Exclude<keyof typeof words.fr, 'receive' | 'cancel'>
  icon: IconName
  tone: Tone
}

const states: Record<string, State> = {
  0: { word: 'open', icon: 'receipt', tone: 'grey' },
  1: { word: 'problem', icon: 'alert', tone: 'red' },
  3: { word: 'delivery', icon: 'truck', tone: 'olive' },
  4: { word: 'done', icon: 'check', tone: 'green' },
}
const waiting: State = { word: 'waiting', icon: 'clock', tone: 'olive' }

let orders: (() => StoreOrder)[] = []
/** The order that shows its details. */
let opened = ''

const fetchAll = async (fallback?: () => void) => {
  const fetched = await fetchOrders({ fallback })
  // A cancellation that has begun meanwhile brings the new itself, and its button stays where it shows that.
  if (fallback && document.querySelector('[aria-busy="true"]')) return
  orders = fetched
  draw()
}

const function_AutoLoding_STORS = async () => {
  await fetchAll()
  // Whoever takes the phone up again may have the courier before them.
  renewOnResume(fetchAll)
  // An order that brought the person here may be another account's.
  const [kind, id] = session.handOver.split('<@@>')
  if (kind === 'NOTIFICATION' && !orders.some(order => order().id === id)) shell().tellElsewhere?.()
}

const function_klik = (id: string) => {
  opened = opened === id ? '' : id
  draw()
  scrollToOpened(document.getElementById(`order_${opened}`)?.closest('.card'))
}

const function_GoToQR = (id: string) => {
  handOverOrderId(id)
  openScreen('HomeAplication_p2_HistoryListCommand_QR', { in: 'window', after: 400 })
}

const mayCancel = ({ state, user }: StoreOrder) =>
  state === '0' && (user === persistent.userId || currentAccess().role === 'admin')

const cancel = ({ id, name: product }: StoreOrder) =>
  outcomeButton(
    labelWithContext(localized(words).cancel, product),
    async () =>
      (await ask(Mirvale_list_Stors_Produit_ListcommandProduitDELL, () => ({ id }), { seenOn: name })).outcome,
    { kind: 'secondary', icon: 'x', next: { on: reopen, off: reportNotDone, vide: reportNotDone } },
  )

const paidBy = (): Record<string, string> => ({ Especes: Lang_txt[txt.cash], Credit: Lang_txt[txt.credit] })

const details = ({ id, unitPrice, userName, state, stage, className }: StoreOrder) => html`
  <dl class="order_details" id="order_${id}">
    <dt>${Lang_txt[txt.catalogue]} :</dt><dd>${className}</dd>
    <dt>${Lang_txt[txt.price]} :</dt><dd>${amountOrDash(unitPrice)}</dd>
    <dt>${Lang_txt[txt.user]} :</dt><dd>${userName}</dd>
    ${state === '4' ? nothing : html`<dt>${Lang_txt[txt.orderStage]} :</dt><dd>${stage}</dd>`}
  </dl>`

const orderCard = (order: StoreOrder, index: number) => {
  const { id, date, state, photo, quantity, total, mode, option, receives } = order
  const texts = localized(words)
  const { word, icon: mark, tone } = states[state] ?? waiting
  const payment = paidBy()[mode]
  const isOpen = opened === id
  return card(
    [
      html`
        <header class="order_head">
          <p><strong>N° : ${id}</strong> <small>${index + 1} · ${date}</small></p>
          ${badge(html`${icon(mark, 16)} ${texts[word]}`, tone)}
        </header>
        <button type="button" class="order_body" aria-expanded=${isOpen} aria-controls="order_${id}" @click=${() => function_klik(id)}>
          ${thumbnail(photo)}
          <span class="order_words">
            <strong>${withNumbersInOrder(order.name)} ${option ? badge(option) : nothing}</strong>
            <span>${Lang_txt[txt.quantity]} : ${quantity}</span>
            <span><b>${amountOrDash(total)}</b> ${payment ? html`<bdi>(${payment})</bdi>` : nothing}</span>
          </span>
          ${icon(isOpen ? 'chevron-up' : 'chevron-down', 20)}
        </button>`,
      isOpen ? details(order) : nothing,
      mayCancel(order) ? cancel(order) : nothing,
      state === '3' && receives
        ? button(labelWithContext(texts.receive, order.name), () => function_GoToQR(id), { icon: 'scan' })
        : nothing,
    ],
    { class: 'order' },
  )
}

/** The focus on a button never ends up on another order's when a new one comes above it. */
const ownCard = (order: () => StoreOrder, index: number) => keyed(order().id, orderCard(order(), index))

const howToOrder = {
  fr: 'Suivez ici vos commandes dans la boutique.',
  ar: 'تابع هنا الطلبات المرسلة إلى المتجر.',
  en: 'Follow your orders from the store here.',
}

export default storeScreen({
  name,
  title: () => Lang_txt[txt.sentOrders],
  slides: false,
  rights: [...ordersScreenRights],
  guards: [],
  load: function_AutoLoding_STORS,
  bind: pullToRefresh,
  view: () =>
    orders.length
      ? longList(orders, ownCard, { shows: order => order().id === opened })
      : nothingYet(Lang_txt[txt.noResults], howToOrder),
})
