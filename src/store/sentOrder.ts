// Places an order for a product. If the phone gets no response, a later list of orders shows whether it was placed.
//
// Before a product in the cart is ordered, the phone stores the ids of similar orders: those of the same user for the
// same product and option. If a later list contains a similar order with a new id, the sent order was placed. Its product
// is then removed from the cart.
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

/** Decodes an order only when it's called, because most orders in a long list are never displayed. */
export type LazyOrder = () => StoreOrder

// ---- Placing an order ----

type NewOrder = ValuesOf<typeof placeOrderRequest.requestFields>

/** Like `sendRequest`, never resolves if the order couldn't be sent, or if it is unclear whether it was placed. */
export const placeOrderOnce = async (order: NewOrder): Promise<'placed' | 'refused' | 'placedEarlier'> => {
  const line = { product: order.id, option: order.option.id, optionLabel: order.option.label }
  let isAnswered = false
  // The order only has to be recognised later if there is something to remove from the cart.
  if (isInCart(line)) {
    // Until the order is sent, the next screen says that nothing was changed.
    const removeMessage = storeFailureMessage(storeScreens.orders)
    await resolveIfUserStays(listOrdersBeforeSending(line, () => isAnswered))
    removeMessage()
    // The list contained an earlier order, whose response was lost, so the product was removed from the cart.
    if (!isInCart(line)) return 'placedEarlier'
  }
  // Repeated only if the order certainly wasn't placed.
  const { outcome } = await sendRequest(placeOrderRequest, () => order, { screenToCheck: storeScreens.orders })
  // Only reached after a clear response. Otherwise, the order stays stored, so that a later list can show that it was placed.
  isAnswered = true
  forgetSentOrder(line)
  if (outcome !== outcomes.done) return 'refused'
  removeFromCart(line)
  return 'placed'
}

/** Stores the ids of similar orders, unless the list shows that an earlier order for this line of the cart was placed. */
const listOrdersBeforeSending = (line: SentOrder, isAnswered: () => boolean) =>
  new Promise<void>(resolve => {
    // If an earlier order for this line got no response, only the list shows whether it was placed. Otherwise, don't wait too
    // long.
    const mustWaitForList = storedSentOrders().some(order => isSameLine(order, line))
    if (!mustWaitForList) setTimeout(resolve, 15_000)
    fetchOrdersAndUpdateCart({ fallback: mustWaitForList ? undefined : resolve }).then(orders => {
      // The list may only arrive while the order is being sent. It still helps to recognise the order, unless the order is
      // already in it.
      if (isInCart(line) && !isAnswered()) {
        forgetSentOrder(line)
        const earlierIds = findSimilarIds(orders, line).join()
        userStorage.sentOrder = sentOrdersCodec.write([...storedSentOrders(), { ...line, earlierIds }])
      }
      resolve()
    })
  })

// ---- The stored orders ----

type SentOrder = LineIds & { optionLabel: string }
const sentOrdersCodec = list('<__>', separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel'), '')

/** Each line of the cart has its own, because the user may order another product before the first order is in the list. */
const storedSentOrders = () => sentOrdersCodec.read(userStorage.sentOrder)

const forgetSentOrder = (line: LineIds) => {
  userStorage.sentOrder = sentOrdersCodec.write(storedSentOrders().filter(order => !isSameLine(order, line)))
}

// ---- Listing the orders ----

export const fetchOrdersAndUpdateCart = async (options?: RequestOptions): Promise<LazyOrder[]> => {
  const rights = encodeRights()
  const { orders } = await sendRequest(listOrdersRequest, () => ({ rights }), options)
  removePlacedOrdersFromCart(orders)
  return orders
}

/** Returns "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  if (persistent.permissions === 'admin') return 'admin'
  return ordersScreenRights.map(right => yesNo.write(hasAnyRight(right))).join()
}

const removePlacedOrdersFromCart = (orders: LazyOrder[]) => {
  for (const sentOrder of storedSentOrders()) {
    const earlierIds = sentOrder.earlierIds.split(',')
    const isPlaced = findSimilarIds(orders, sentOrder).some(id => !earlierIds.includes(id))
    if (isPlaced) removeFromCart(sentOrder)
    // The user may also have deleted the line.
    if (!isInCart(sentOrder)) forgetSentOrder(sentOrder)
  }
}

/** Orders contain the option's label, but not its id. */
const findSimilarIds = (orders: LazyOrder[], { product, optionLabel }: SentOrder) =>
  orders
    .map(readOrder => readOrder())
    .filter(order => order.user === persistent.userId && order.product === product && order.option === optionLabel)
    .map(({ id }) => id)
