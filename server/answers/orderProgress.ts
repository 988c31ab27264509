// The states of an order, from the store to the delivery. A developer moves orders on in the terminal.
import { orderStates, type PaymentMode } from '../../src/core/wire/store'
import { terminalCommands } from '../terminal'
import type { Translations } from '../translations'
import type { World } from '../world'
import { addLoyaltyPoints } from './loyalty'
import { notificationTapAction, notifyAuthor } from './notifications'
import { findProduct, loyaltyPointsFor } from './store'

export interface Order {
  id: string
  date: string
  account: string
  user: string
  product: string
  /** The label of the ordered product option, or '' if there is none. */
  option: string
  quantity: number
  unitPrice: number
  mode: PaymentMode
  /** The state of the order, which is a key of `stages`. */
  state: string
}

/**
 * The state of an order that is being prepared. Not in `orderStates`, because the app shows orders in any other state as
 * waiting.
 */
export const preparingState = '2'

/** The text that users read for each state of an order. */
export const stages: Record<string, Translations> = {
  [orderStates.sent]: { fr: 'Commande reçue', ar: 'تم استلام الطلب', en: 'Order received' },
  [orderStates.problem]: { fr: 'Adresse à préciser', ar: 'العنوان غير واضح', en: 'Address unclear' },
  [preparingState]: { fr: 'En préparation', ar: 'قيد التحضير', en: 'Being prepared' },
  [orderStates.inDelivery]: { fr: 'En cours de livraison', ar: 'قيد التوصيل', en: 'Being delivered' },
  [orderStates.delivered]: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
}

/** The loyalty points belong to the user who placed the order. */
export const deliverOrder = (world: World, order: Order) => {
  order.state = orderStates.delivered
  const product = findProduct(world, order.product)
  if (product) addLoyaltyPoints(world, order.user, order.quantity * loyaltyPointsFor(product))
}

/** Later orders have greater ids. The sample orders aren't stored in this order. */
export const ordersLatestFirst = ({ store }: World) => [...store.orders].sort((a, b) => Number(b.id) - Number(a.id))

/** The next state of an order, by its current state. Once an address problem is solved, the order is prepared. */
const nextStates: Record<string, string> = {
  [orderStates.sent]: preparingState,
  [orderStates.problem]: preparingState,
  [preparingState]: orderStates.inDelivery,
  [orderStates.inDelivery]: orderStates.delivered,
}

terminalCommands.add(
  'order [number]',
  'moves an order to its next stage, by default the latest one that isn’t in delivery yet',
  ({ world }, [number]) => {
    const isWaiting = ({ state }: Order) => state !== orderStates.inDelivery && state !== orderStates.delivered
    const order = ordersLatestFirst(world).find(order => (number ? order.id === number : isWaiting(order)))
    if (!order) return 'No such order.'
    const nextState = nextStates[order.state]
    if (!nextState) return 'It was delivered.'
    if (nextState === orderStates.delivered) deliverOrder(world, order)
    else order.state = nextState

    const stage = stages[order.state]!
    notifyAuthor(world, order, {
      title: `N° ${order.id}`,
      text: stage,
      target: 'HomeAplication_p2_HistoryListCommand.html',
      action: notificationTapAction('NOTIFICATION', order.id),
    })
    const isInDelivery = order.state === orderStates.inDelivery
    const codeHint = isInDelivery ? ` Its courier shows the code at /site/courier.html?${order.id}` : ''
    return `${order.id}: ${stage.en}.${codeHint}`
  },
)
