// The orders that accounts place in the store.
import { notAllowedCode } from '../../src/core/wire/responseCodes'
import { storeRights } from '../../src/core/wire/rights'
import {
  cancelOrderRequest,
  confirmDeliveryRequest,
  deliveryOutcomes,
  listOrdersRequest,
  orderStates,
  type PaymentMode,
  placeOrderRequest,
  type StoreOrder,
} from '../../src/core/wire/store'
import { formatDateTime } from '../dates'
import { type Context, doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import { fullName } from '../people'
import { hasAnyRight, isPracticeOrLaboratoryWith, type Member } from '../requesters'
import { pickTranslation } from '../translations'
import { goodsImageUrl } from '../web/goods'
import type { World } from '../world'
import { deliverOrder, type Order, ordersLatestFirst, stages } from './orderProgress'
import { payOrder, refundOrder } from './payments'
import { canBuy, classOf, findProduct, priceOf, roundToCents } from './store'

// With the first right, users see their own orders, with the second also those that aren't delivered yet, and with the third all
// orders of the account.
const orderRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders] as const
const hasOrderRight = isPracticeOrLaboratoryWith(...orderRights)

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

registerHandler(listOrdersRequest, hasOrderRight, ({ rights }, context) => {
  const { world, requester } = context
  // The app sends the rights that it has stored. They differ if an administrator has changed them since.
  if (rights !== encodeOrderRights(requester)) return { code: notAllowedCode }
  const orders = ordersLatestFirst(world).filter(order => canSeeOrder(order, requester))
  // The codec expects a function for each order, because the app only decodes an order when it uses the order.
  return { orders: orders.map(order => () => orderRow(order, context)) }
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

// The app sends this request after the user has scanned the courier's QR code.
registerHandler(confirmDeliveryRequest, hasOrderRight, ({ id }, { world, requester }) => {
  const order = findVisibleOrder(world, requester, id)
  if (!order) return { outcome: deliveryOutcomes.unknownOrder }
  if (order.state === orderStates.inDelivery && canReceiveOrder(order, requester)) deliverOrder(world, order)
  return {
    outcome: order.state === orderStates.delivered ? deliveryOutcomes.confirmed : deliveryOutcomes.refused,
  }
})
