// The orders that accounts place in the store, from the payment to the delivery and the loyalty points that users earn.
import type { Decoded } from '../../src/core/wire/codec'
import { notAllowedCode } from '../../src/core/wire/responseCodes'
import { storeRights } from '../../src/core/wire/rights'
import { fetchLoyaltyPointsRequest, type loyaltyBalanceCodec } from '../../src/core/wire/shell'
import {
  cancelOrderRequest,
  confirmDeliveryRequest,
  listOrdersRequest,
  listPaymentModesRequest,
  noPaymentModesCodes,
  orderStates,
  type PaymentMode,
  placeOrderRequest,
  type StoreOrder,
} from '../../src/core/wire/store'
import { formatDateTime } from '../dates'
import { type Context, doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import { firstUserId, fullName } from '../people'
import { hasAnyRight, isPracticeOrLaboratoryWith, type Member } from '../requesters'
import { terminalCommands } from '../terminal'
import { pickTranslation, type Translations } from '../translations'
import { goodsImageUrl } from '../web/goods'
import type { World } from '../world'
import { notifyAuthor } from './notifications'
import { canBuy, classOf, findProduct, loyaltyPointsFor, priceOf, roundToCents } from './store'

// ---- Payment ----

/** The payment methods of an account. */
export interface Payments {
  suspended?: boolean
  cash: boolean
  /** The credit limit, if there is one, and how much credit has been used. */
  credit?: { limit?: number; used: number }
  cards?: boolean
}

registerHandler(listPaymentModesRequest, canBuy, (_, { world, requester }) => {
  const payments = world.store.payments[requester.account.id]
  if (!payments) return { code: noPaymentModesCodes.none }
  if (payments.suspended) return { code: noPaymentModesCodes.suspended }
  const { cash, credit, cards } = payments
  const usedPercentage = credit?.limit ? roundToCents((credit.used / credit.limit) * 100) : 0
  return {
    cash,
    credit: credit && { limited: Boolean(credit.limit), used: String(usedPercentage) },
    paypal: cards ? 'y' : '',
    visa: cards ? 'y' : '',
  }
})

/** Credit is charged at once, and cash is paid on delivery. Returns false if the account can't pay with this method. */
const payOrder = (payments: Payments | undefined, mode: string, total: number) => {
  if (!payments || payments.suspended) return false
  const { cash, credit } = payments
  if (mode === 'Especes') return cash
  if (mode !== 'Credit' || !credit) return false
  const used = roundToCents(credit.used + total)
  if (credit.limit !== undefined && used > credit.limit) return false
  credit.used = used
  return true
}

const refundOrder = (payments: Payments | undefined, mode: string, total: number): void => {
  if (mode === 'Credit' && payments?.credit) payments.credit.used = roundToCents(payments.credit.used - total)
}

// ---- Placing an order ----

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
const stages: Record<string, Translations> = {
  [orderStates.sent]: { fr: 'Commande reçue', ar: 'تم استلام الطلب', en: 'Order received' },
  [orderStates.problem]: { fr: 'Adresse à préciser', ar: 'العنوان غير واضح', en: 'Address unclear' },
  [preparingState]: { fr: 'En préparation', ar: 'قيد التحضير', en: 'Being prepared' },
  [orderStates.inDelivery]: { fr: 'En cours de livraison', ar: 'قيد التوصيل', en: 'Being delivered' },
  [orderStates.delivered]: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
}

registerHandler(placeOrderRequest, canBuy, (request, { world, requester }) => {
  const product = findProduct(world, request.id)
  if (!product) return nothingToDoResponse

  const quantity = Number(request.quantity)
  if (!Number.isInteger(quantity) || quantity < 1 || quantity > product.stock) return refusedResponse

  const option = product.options.find(({ id }) => id === request.option.id)
  const needsOption = product.options.length > 0 || request.option.id !== ''
  if (needsOption && !option) return refusedResponse

  // The price may have changed since the user saw it.
  const unitPrice = priceOf(product, option)
  if (Number(request.unitPrice) !== unitPrice) return refusedResponse

  const accountId = requester.account.id
  if (!payOrder(world.store.payments[accountId], request.mode, quantity * unitPrice)) return refusedResponse
  product.stock -= quantity
  world.store.orders.push({
    id: newId(world),
    date: formatDateTime(new Date()),
    account: accountId,
    user: requester.user.id,
    product: product.id,
    option: option?.label ?? '',
    quantity,
    unitPrice,
    mode: request.mode as PaymentMode,
    state: orderStates.sent,
  })
  return doneResponse
})

// ---- The orders of an account ----

// With the first right, users see their own orders, with the second also those that aren't delivered yet, and with the third all
// orders of the account.
const orderRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders] as const
const hasOrderRight = isPracticeOrLaboratoryWith(...orderRights)

const canSeeOrder = ({ account, user, state }: Order, requester: Member) => {
  if (account !== requester.account.id) return false
  if (hasAnyRight(requester, storeRights.seeAllOrders)) return true
  if (state !== orderStates.delivered && hasAnyRight(requester, storeRights.seeCurrentOrders)) return true
  return user === requester.user.id && hasAnyRight(requester, storeRights.buy)
}

const canReceiveOrder = (order: Order, requester: Member) => {
  const isResponsible = order.user === requester.user.id || hasAnyRight(requester, storeRights.seeCurrentOrders)
  return isResponsible && canSeeOrder(order, requester)
}

const findVisibleOrder = ({ store }: World, requester: Member, orderId: string) =>
  store.orders.find(order => order.id === orderId && canSeeOrder(order, requester))

/** The requester's rights in the format that the app sends: "admin", or a "y" or "n" for each right. */
const encodeOrderRights = (requester: Member) => {
  if (requester.link.permissions === 'admin') return 'admin'
  return orderRights.map(right => (hasAnyRight(requester, right) ? 'y' : 'n')).join()
}

const orderRow = (order: Order, { world, requester, language }: Context): StoreOrder => {
  const product = findProduct(world, order.product)!
  const user = world.users.find(({ id }) => id === order.user)
  return {
    ...order,
    stage: pickTranslation(stages[order.state]!, language),
    quantity: String(order.quantity),
    unitPrice: String(order.unitPrice),
    name: pickTranslation(product.names, language),
    photo: goodsImageUrl(product.picture),
    className: pickTranslation(classOf(world, product).names, language),
    userName: fullName(user),
    total: String(roundToCents(order.quantity * order.unitPrice)),
    canReceive: canReceiveOrder(order, requester),
  }
}

/** Later orders have greater ids. The sample orders aren't stored in this order. */
const ordersLatestFirst = ({ store }: World) => [...store.orders].sort((a, b) => Number(b.id) - Number(a.id))

registerHandler(listOrdersRequest, hasOrderRight, ({ rights }, context) => {
  const { world, requester } = context
  // The app sends the rights that it has stored. They differ if an administrator has changed them since.
  if (rights !== encodeOrderRights(requester)) return { code: notAllowedCode }
  const orders = ordersLatestFirst(world).filter(order => canSeeOrder(order, requester))
  return { orders: orders.map(order => orderRow(order, context)) }
})

// Only orders that the store hasn't begun to process can be cancelled.
registerHandler(cancelOrderRequest, hasOrderRight, ({ id }, { world, requester }) => {
  const { store } = world
  const order = findVisibleOrder(world, requester, id)
  if (!order) return nothingToDoResponse
  const canCancel = order.user === requester.user.id || requester.link.role === 'admin'
  if (order.state !== orderStates.sent || !canCancel) return refusedResponse

  store.orders = store.orders.filter(other => other !== order)
  const product = findProduct(world, order.product)
  if (product) product.stock += order.quantity
  refundOrder(store.payments[order.account], order.mode, order.quantity * order.unitPrice)
  return doneResponse
})

// ---- Loyalty points ----

type LoyaltyBalance = Decoded<typeof loyaltyBalanceCodec>

/** Users can convert at most 5000 points into money. */
const newLoyaltyBalance = (): LoyaltyBalance => ({
  created: new Date().toISOString().slice(0, 10),
  conversionCap: '5000',
  current: '0',
  reserved: '0',
  conversion: '0',
})

/** The balance of each user who has earned points, by the user's id. */
export const sampleLoyaltyBalances = (): Record<string, LoyaltyBalance> => ({
  // "s-150" means that a conversion into 150 dirhams is in progress.
  [firstUserId]: { ...newLoyaltyBalance(), current: '1240', reserved: '150', conversion: 's-150' },
})

const addLoyaltyPoints = ({ loyalty }: World, userId: string, points: number): void => {
  const balance = loyalty[userId] ?? newLoyaltyBalance()
  balance.current = String(Number(balance.current) + points)
  loyalty[userId] = balance
}

registerHandler(
  fetchLoyaltyPointsRequest,
  isPracticeOrLaboratoryWith(storeRights.enter),
  (_, { world, requester }) => ({ record: world.loyalty[requester.user.id] }),
)

// ---- Delivery ----

/** The loyalty points belong to the user who placed the order. */
const deliverOrder = (world: World, order: Order) => {
  order.state = orderStates.delivered
  const product = findProduct(world, order.product)
  if (product) addLoyaltyPoints(world, order.user, order.quantity * loyaltyPointsFor(product))
}

// The app sends this request after the user has scanned the courier's QR code.
registerHandler(confirmDeliveryRequest, hasOrderRight, ({ id }, { world, requester }) => {
  const order = findVisibleOrder(world, requester, id)
  if (!order) return nothingToDoResponse
  if (order.state === orderStates.inDelivery && canReceiveOrder(order, requester)) deliverOrder(world, order)
  return order.state === orderStates.delivered ? doneResponse : refusedResponse
})

// ---- The terminal ----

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
    })
    const isInDelivery = order.state === orderStates.inDelivery
    const codeHint = isInDelivery ? ` Its courier shows the code at /site/courier.html?${order.id}` : ''
    return `${order.id}: ${stage.en}.${codeHint}`
  },
)
