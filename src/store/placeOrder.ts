// Places an order for a product. If the product is in the cart, the phone has to find out whether the order was placed even if
// the response gets lost. So it
//
//   1. lists the user's earlier orders for the same product and option, and stores their ids
//   2. sends the order, which is "unconfirmed" until there is a clear response
//   3. without one, looks for a new order of this kind in later lists. If there is one, the unconfirmed order was placed, and
//      its line is removed from the cart
import { hasAnyRight } from '../core/account/rights'
import { resolveIfUserStays } from '../core/request/screenContext'
import { type RequestOptions, sendRequest } from '../core/request/sendRequest'
import { storeFailureMessage } from '../core/request/unconfirmedChanges'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { list, outcomes, separatedTexts, type ValuesOf, yesNo } from '../core/wire/codec'
import { listOrdersRequest, placeOrderRequest, type StoreOrder } from '../core/wire/store'
import { isInCart, isSameLine, type LineIds, removeFromCart } from './cart'
import { storeScreens } from './navigation'
import { ordersScreenRights } from './storeAccess'

// ---- Placing an order ----

type NewOrder = ValuesOf<typeof placeOrderRequest.requestFields>

/** Like `sendRequest`, never resolves if the order couldn't be sent, or if it is unclear whether it was placed. */
export const placeOrderOnce = async (order: NewOrder): Promise<'placed' | 'refused' | 'placedEarlier'> => {
  const line = { product: order.id, option: order.option.id, optionLabel: order.option.label }
  let hasResponse = false

  const listAndStoreEarlierOrders = async (onFailure?: () => void) => {
    const orders = await fetchOrdersAndUpdateCart({ fallback: onFailure })
    // The list may only arrive while the order is being sent. It still helps to recognise the order, unless the order is
    // already in it.
    if (isInCart(line) && !hasResponse) storeUnconfirmedOrder(line, orders)
  }

  // The order only has to be recognised later if there is a line to remove from the cart.
  if (isInCart(line)) {
    // Until the order is sent, the next screen says that nothing was changed.
    const removeMessage = storeFailureMessage(storeScreens.orders)
    if (readUnconfirmedOrders().some(earlierOrder => isSameLine(earlierOrder, line))) {
      // Only the list shows whether the earlier order was placed.
      await resolveIfUserStays(listAndStoreEarlierOrders())
    } else {
      // Send the order even if the list fails to load, or takes too long.
      const listed = new Promise<void>(resolve => {
        setTimeout(resolve, 15_000)
        listAndStoreEarlierOrders(resolve).then(resolve)
      })
      await resolveIfUserStays(listed)
    }
    removeMessage()
    // The list contained the earlier order, so its line was removed from the cart.
    if (!isInCart(line)) return 'placedEarlier'
  }

  // Repeated only if the order certainly wasn't placed.
  const { outcome } = await sendRequest(placeOrderRequest, () => order, { screenToCheck: storeScreens.orders })
  // Only reached after a clear response. Otherwise, the order stays unconfirmed.
  hasResponse = true
  forgetUnconfirmedOrder(line)
  if (outcome !== outcomes.done) return 'refused'
  removeFromCart(line)
  return 'placed'
}

// ---- Unconfirmed orders ----

type OrderedLine = LineIds & { optionLabel: string }
const unconfirmedOrdersCodec = list('<__>', separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel'), '')

/** There can be several, because the user may order another product before the first order is in the list. */
const readUnconfirmedOrders = () => unconfirmedOrdersCodec.read(userStorage.unconfirmedOrders)

const forgetUnconfirmedOrder = (line: LineIds) => {
  const otherOrders = readUnconfirmedOrders().filter(order => !isSameLine(order, line))
  userStorage.unconfirmedOrders = unconfirmedOrdersCodec.write(otherOrders)
}

const storeUnconfirmedOrder = (line: OrderedLine, earlierOrders: LazyOrder[]) => {
  forgetUnconfirmedOrder(line)
  const earlierIds = findSimilarIds(earlierOrders, line).join()
  userStorage.unconfirmedOrders = unconfirmedOrdersCodec.write([...readUnconfirmedOrders(), { ...line, earlierIds }])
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
    const earlierIds = unconfirmedOrder.earlierIds.split(',')
    const isPlaced = findSimilarIds(orders, unconfirmedOrder).some(id => !earlierIds.includes(id))
    if (isPlaced) removeFromCart(unconfirmedOrder)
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
