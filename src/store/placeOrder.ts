// Places an order for a product. What happens without a clear response depends on two records:
//
//   `persistent.unconfirmedChanges`  Once the order is sent, the user has to check it. Ends when they have seen the list of orders.
//   `userStorage.unconfirmedOrders`  If the product is in the cart, its line is removed once a list has a new order of this kind.
//                                    Ends with this line, or when the order has certainly failed.
//
// A clear response ends both. `sendRequest` keeps the first.
import { hasAnyRight } from '../core/account/rights'
import { resolveIfUserStays } from '../core/request/screenContext'
import { type RequestOptions, sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { list, outcomes, separatedTexts, type ValuesOf, yesNo } from '../core/wire/codec'
import { listOrdersRequest, placeOrderRequest, type StoreOrder } from '../core/wire/store'
import { isInCart, isSameLine, type LineIds, removeFromCart } from './cart'
import { storeScreens } from './navigation'
import { ordersScreenRights } from './storeAccess'

// ---- Placing an order ----

type NewOrder = ValuesOf<typeof placeOrderRequest.requestFields>

/**
 * Like `sendRequest`, never resolves if the order couldn't be sent, or if it is unclear whether it was placed. Doesn't send it
 * if an earlier order for the same line of the cart was placed, or may have been: the result is then `mustCheckEarlierOrder`.
 */
export const placeOrderOnce = async (order: NewOrder): Promise<'placed' | 'refused' | 'mustCheckEarlierOrder'> => {
  const line = { product: order.id, option: order.option.id, optionLabel: order.option.label }
  const earlierOrder = readUnconfirmedOrders().find(unconfirmedOrder => isSameLine(unconfirmedOrder, line))

  // The order only has to be recognised later if there is a line to remove from the cart.
  if (isInCart(line)) {
    // Only the list shows whether the earlier order was placed. Without an earlier order,
    // the new one is sent even if the list can't be loaded.
    const orders = await resolveIfUserStays(earlierOrder ? fetchOrdersAndUpdateCart() : fetchOrdersUnlessSlow())
    // The list contains the earlier order, so `fetchOrdersAndUpdateCart` has removed its line from the cart.
    if (!isInCart(line)) return 'mustCheckEarlierOrder'
    const similarIds = orders ? findSimilarIds(orders, line) : [listedTooLate]
    storeUnconfirmedOrder(line, similarIds)
    // One of these may be the earlier order. The user can order again once they have seen the list.
    if (earlierOrder?.earlierIds.startsWith(listedTooLate) && similarIds.length) return 'mustCheckEarlierOrder'
  }

  // Repeated only if the order certainly wasn't placed.
  const { outcome } = await sendRequest(placeOrderRequest, () => order, {
    screenToCheck: storeScreens.orders,
    // The servers may still place an earlier order late, so keep what helps to recognise it.
    onNotSaved: earlierOrder ? undefined : () => forgetUnconfirmedOrder(line),
  })
  // Only reached after a clear response. Otherwise, the order stays unconfirmed.
  forgetUnconfirmedOrder(line)
  if (outcome !== outcomes.done) return 'refused'
  removeFromCart(line)
  return 'placed'
}

/** Returns undefined if the list fails to load, or takes too long. */
const fetchOrdersUnlessSlow = () =>
  new Promise<LazyOrder[] | undefined>(resolve => {
    setTimeout(resolve, 15_000)
    fetchOrdersAndUpdateCart({ fallback: () => resolve(undefined) }).then(resolve)
  })

// ---- Unconfirmed orders ----

type OrderedLine = LineIds & { optionLabel: string }
/** The first of the `earlierIds` if the app sent the order before it had a list. That order may then be among the other ids. */
const listedTooLate = 'unknown'
/** `earlierIds` are those of the user's earlier orders for the same product and option. */
const unconfirmedOrdersCodec = list('<__>', separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel'), '')

/** There can be several, because the user may order another product before the first order is in the list. */
const readUnconfirmedOrders = () => unconfirmedOrdersCodec.read(userStorage.unconfirmedOrders)

const forgetUnconfirmedOrder = (line: LineIds) => {
  const otherOrders = readUnconfirmedOrders().filter(order => !isSameLine(order, line))
  userStorage.unconfirmedOrders = unconfirmedOrdersCodec.write(otherOrders)
}

const storeUnconfirmedOrder = (line: OrderedLine, earlierIds: string[]) => {
  forgetUnconfirmedOrder(line)
  const unconfirmedOrder = { ...line, earlierIds: earlierIds.join() }
  userStorage.unconfirmedOrders = unconfirmedOrdersCodec.write([...readUnconfirmedOrders(), unconfirmedOrder])
}

/** Returns the ids of the user's orders for the same product and option. Orders contain the option's label, but not its id. */
const findSimilarIds = (orders: LazyOrder[], { product, optionLabel }: OrderedLine) =>
  orders
    .map(readOrder => readOrder())
    .filter(order => order.user === persistent.userId && order.product === product && order.option === optionLabel)
    .map(({ id }) => id)

// ---- Listing the orders ----

/** Decodes an order only when it's called, because most orders in a long list are never displayed. */
export type LazyOrder = () => StoreOrder

/** Removes the lines from the cart whose unconfirmed orders are in the list. */
export const fetchOrdersAndUpdateCart = async (options?: RequestOptions): Promise<LazyOrder[]> => {
  const rights = encodeRights()
  const { orders } = await sendRequest(listOrdersRequest, () => ({ rights }), options)
  for (const unconfirmedOrder of readUnconfirmedOrders()) {
    const similarIds = findSimilarIds(orders, unconfirmedOrder)
    const earlierIds = unconfirmedOrder.earlierIds.split(',')
    if (unconfirmedOrder.earlierIds === listedTooLate) {
      // This is the first list since the order was sent. Only orders that appear later are certainly new.
      storeUnconfirmedOrder(unconfirmedOrder, similarIds.length ? [listedTooLate, ...similarIds] : [])
    } else if (similarIds.some(id => !earlierIds.includes(id))) removeFromCart(unconfirmedOrder)
    // The user may also have deleted the line.
    if (!isInCart(unconfirmedOrder)) forgetUnconfirmedOrder(unconfirmedOrder)
  }
  return orders
}

/** Returns "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  if (persistent.permissions === 'admin') return 'admin'
  return ordersScreenRights.map(right => yesNo.write(hasAnyRight(right))).join()
}
